export { PropertyPhotoGallery as default } from '@/leads/photos/PropertyPhotoGallery'
