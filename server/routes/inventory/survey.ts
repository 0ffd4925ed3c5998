import {
  inventoryContactSchema,
  inventoryUnitConfigurationFields,
  surveyPhoneInputSchema,
  surveyPhotoInputSchema,
  surveyUnitsInputSchema,
} from '@/domain'
import { type FirmUser, firmMember } from '../../auth'
import { body } from '../../body'
import type { RouteFamily } from '../../context'
import { recognised } from '../../records'
import { addStock, type NewStock } from '../../stock'

const surveyed = { survey: true, status: 'DRAFT', verificationStatus: 'NEEDS_REVIEW' } as const

/** What was collected on the street, and the calls that follow. */
export const inventorySurveyRoutes: RouteFamily = (api, { world }) => {
  const addSurvey = (user: FirmUser, values: NewStock) =>
    addStock(world, user, { ...surveyed, ...values }, 'SURVEY')

  api.post('/inventory/survey-photo', async (c) => {
    const user = firmMember(c, 'inventory', 'create')
    const input = await body(c, surveyPhotoInputSchema)
    const { sector, customFolderId, photoUrl } = input
    const add = () => addSurvey(user, { sector, customFolderId, photoUrls: [photoUrl] })
    return c.json({ id: recognised(c, world, input, add).id })
  })

  api.post('/inventory/survey-phone', async (c) => {
    const user = firmMember(c, 'inventory', 'create')
    const input = await body(c, surveyPhoneInputSchema)
    const { sector, customFolderId, directionsUrl } = input
    const contacts =
      'contacts' in input
        ? input.contacts
        : [inventoryContactSchema.parse({ phone: input.phone, role: 'OWNER' })]
    const add = () => addSurvey(user, { sector, customFolderId, directionsUrl, contacts })
    return c.json({ id: recognised(c, world, input, add).id })
  })

  api.post('/inventory/survey-units', async (c) => {
    const user = firmMember(c, 'inventory', 'create')
    const input = await body(c, surveyUnitsInputSchema)
    const { clientMutationId: _, units, ...house } = input
    const add = () =>
      units.map(({ configuration, ...unit }) =>
        addSurvey(user, { ...house, ...inventoryUnitConfigurationFields(configuration), ...unit }),
      )
    return c.json({ items: recognised(c, world, input, add).map(({ id }) => ({ id })) })
  })
}
