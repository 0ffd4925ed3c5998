import { openUrl } from '@/device/openUrl'
import { META_WHATSAPP_BILLING } from '@/device/settings'
import { alert } from '@/i18n/runtime'
import { errorMessage } from '@/session/client'
import { Button } from '@/ui'

/** Opens the page where the firm pays Meta, WhatsApp's operator, for its messages. */
export const BillingButton = () => (
  <Button
    title="Open Meta Billing"
    icon="external-link"
    size="sm"
    variant="secondary"
    onPress={() =>
      void openUrl(META_WHATSAPP_BILLING).catch((error) => alert('Meta Billing', errorMessage(error)))
    }
  />
)
