import { BrokerScreen } from '@/ui'
import { ListingsManager } from '../ListingsManager'
import { NativeInventoryTabs } from '../NativeInventoryTabs'

/** What the firm has on the marketplace now. */
export const InventoryListings = () => (
  <BrokerScreen back title="Publish Listing" subtitle="Properties live on the marketplace.">
    <ListingsManager activeOnly header={<NativeInventoryTabs active="/broker/listings" />} />
  </BrokerScreen>
)
