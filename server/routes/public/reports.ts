import type { RouteFamily } from '../../context'
import { notFound } from '../../errors'
import { pdf, sendFile, sendTable } from '../../files'
import { reportLines, reportTable } from '../../rules/reports'

/** Files of the reports: the browser that opens them is not signed in, and their addresses end soon. */
export const publicReportRoutes: RouteFamily = (api, { world }) => {
  api.get('/public/reports/:key', (c) => {
    const file = world.reportFiles.get(c.req.param('key'))
    if (!file || file.until < Date.now()) throw notFound('Report')
    const { firmId, from } = file
    if (file.format === 'csv')
      return sendTable(c, `${file.type}-${from}`, 'csv', reportTable(world, firmId, file, file.type))
    return sendFile(c, `report-${from}.pdf`, 'application/pdf', pdf(reportLines(world, firmId, file)))
  })
}
