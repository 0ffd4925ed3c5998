export { PdfInventoryScreen as default } from '@/capture/pdf/PdfInventoryScreen'
