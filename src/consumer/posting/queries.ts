import { useQuery } from '@tanstack/react-query'
import { useState } from 'react'
import { type ListingInput, type ListingStatus, listingInputSchema, path } from '@/domain'
import type { Listing } from '@/inventory/listing'
import { api } from '@/session/client'
import { requestKeys } from '@/session/requestKeys'
import { useApiMutation } from '@/ui'

type Kept = Pick<
  ListingInput,
  | 'address'
  | 'amenities'
  | 'balconies'
  | 'bathrooms'
  | 'coBroking'
  | 'coBrokingSharePct'
  | 'contactName'
  | 'contactPhone'
  | 'description'
  | 'floor'
  | 'latitude'
  | 'longitude'
  | 'parking'
  | 'pgFood'
  | 'pgGender'
  | 'pgRules'
  | 'pgSharing'
  | 'priceNegotiable'
  | 'reraNumber'
  | 'totalFloors'
>

/** One of the user's own listings, with all that can be changed of it. */
export type EditedListing = Omit<Listing, 'locality'> &
  Kept & {
    localityId?: string | null
    locality?: { id: string; name: string } | null
    media?: NonNullable<ListingInput['photos']>
  }

export const useListingToEdit = (id: string | undefined) =>
  useQuery({
    queryKey: ['listing-edit', id],
    queryFn: () => api<EditedListing>(path`/listings/${id ?? ''}?track=0`),
    enabled: id !== undefined,
    // Nobody begins with what the listing was at the last visit.
    gcTime: 0,
  })

const SAVED: Partial<Record<ListingStatus, string>> = {
  ACTIVE: 'Listing live है 🎉',
  DRAFT: 'Draft saved',
}
const IN_REVIEW = 'Review के लिए भेज दी गई — admin approval के बाद live होगी ✅'

/** Posts a listing, or replaces the one that is edited. */
export function useSaveListing(id: string | undefined, onSaved: () => void) {
  const [ids] = useState(requestKeys)
  return useApiMutation(
    (body: ListingInput, ownerContext) => {
      listingInputSchema.parse(body)
      if (id) return api<Listing>(path`/listings/${id}`, { method: 'PATCH', body, ownerContext })
      // Sent once more after a lost answer, it is still one listing.
      const headers = { 'Idempotency-Key': ids.of(JSON.stringify(body)) }
      return api<Listing>('/listings', { body, headers, ownerContext })
    },
    {
      success: ({ status }) => (status && SAVED[status]) || IN_REVIEW,
      invalidate: [['my-listings'], ['listing']],
      onSuccess: onSaved,
    },
  )
}
