export { own } from '@/components/markup/ownText'
export { $flash } from './FlashService'
