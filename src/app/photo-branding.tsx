export { PhotoBrandingScreen as default } from '@/firm/branding/PhotoBrandingScreen'
