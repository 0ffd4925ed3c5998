import type { PhotoBranding } from '@/domain'

interface FirmBranding {
  firmId: string
  photoBranding: PhotoBranding
  socialAutoPost: boolean
}

/** How firms mark their photos; a firm without an entry never chose. */
export const seedBranding = () => ({
  branding: [
    {
      firmId: 'firm-aravali',
      photoBranding: { watermark: true, text: null, position: 'br', opacity: 0.45, enhance: false },
      socialAutoPost: false,
    },
  ] as FirmBranding[],
})
