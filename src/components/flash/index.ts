export { own } from '@/components/news/ownText'
export { $flash } from './FlashService'
