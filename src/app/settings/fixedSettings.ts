const env = import.meta.env

// In development the local service serves the app; the next port serves the blog and the ads. A build for phones gets
// its hosts from environment variables.
const { origin, protocol, hostname, port } = window.location
const nextPort = `${protocol}//${hostname}:${Number(port || 80) + 1}`
const webHost = env.VITE_WEB_HOST || origin

/** Options of the push service for one kind of device. */
interface PushOptions {
  senderID?: string
  icon?: string
  iconColor?: string
  badge?: boolean
  sound?: boolean
  alert?: boolean
  clearBadge?: boolean
  forceShow?: boolean
  /** The device can sort notifications into channels, which the member can switch off one by one. */
  hasChannels?: boolean
  [option: string]: unknown
}

interface NotificationChannel {
  id: string
  /** The server's name for the channel, if it differs from the id. */
  qorid?: string
  name: string
  description: string
  importance?: number
  [fact: string]: unknown
}

const notificationIcon = { icon: 'notify', iconColor: '#F6A150' }

/**
 * Settings that are the same on every device. Each caller gets a new object, since services add to the push options.
 */
export const fixedSettings = () => ({
  appname: 'QOR Golf',
  id: 'com.qorvanta.golf.razevivez',
  region: 'QOR',

  baseUrl: webHost,
  apiUrl: webHost,
  sslUrl: env.VITE_SECURE_HOST || webHost,
  blogUrl: `${env.VITE_BLOG_HOST || nextPort}/api`,

  /**
   * Addresses of the ad vendor, in this order: the markup of banners for the installed app, the script for browsers,
   * the tracking pixel.
   */
  ngDfpAlt: env.VITE_AD_HOST || (env.MODE === 'production' ? '' : `${nextPort}/gampad/`),
  ngDfpUrl: env.VITE_AD_SCRIPT || '',
  ngDfpPix: env.VITE_AD_PIXEL || '',

  iosId: env.VITE_IOS_ID || '900000001',
  amazonId: env.VITE_AMAZON_ID || 'B000000001',

  /** Customer service: the digits to dial, and the number as shown. */
  supportPhone: env.VITE_SUPPORT_PHONE || '18005550142',
  supportPhoneLabel: env.VITE_SUPPORT_PHONE_LABEL || '1-800-555-0142',

  supportFax: env.VITE_SUPPORT_FAX || '1-800-555-0143',
  mailingAddress: (env.VITE_MAILING_ADDRESS || 'P.O. Box 555|Fairway, KS 66205').split('|'),
  /** Subject and sender of mail from the contact form. */
  contactSubject: 'QOR Golf: Customer Service',
  contactOrganization: 'Qorvanta Sports',

  /** The app opens its own contact form instead of a link to this address. */
  supportEmail: env.VITE_SUPPORT_EMAIL || 'help@qorvanta.example',

  /** Pages on this domain and its subdomains belong to the game. */
  siteDomain: env.VITE_SITE_DOMAIN || 'qorvanta.example',
  /** A web page that shows a document. The document's address is appended to this one. */
  viewerUrl: env.VITE_VIEWER_URL || `${webHost}/viewer?url=`,

  /** The account that app stores use to review an Android release. */
  reviewerId: env.VITE_REVIEWER_ID || '',
  /** Members with an e-mail address on this domain are staff. */
  staffDomain: env.VITE_STAFF_DOMAIN || '',

  /** Allows live scores on all screens. */
  hasLive: true,

  notifications: {
    google: { senderID: env.VITE_PUSH_SENDER || '90000000001', ...notificationIcon },
    android: { ...notificationIcon, hasChannels: true, forceShow: true },
    amazon: { ...notificationIcon, hasChannels: true, forceShow: true },
    ios: { badge: true, sound: true, alert: true, clearBadge: true, forceShow: true },
    windows: {},
  } as Record<'google' | 'android' | 'amazon' | 'ios' | 'windows', PushOptions>,

  channels: [
    {
      id: 'PushPluginChannel',
      qorid: 'message',
      name: 'League messages',
      description: 'Get notified when league members send you messages.',
    },
    {
      id: 'promos',
      name: 'Weekly QOR updates',
      description: "Receive periodic QOR updates, such as each week's featured golfer.",
      importance: 2,
    },
    {
      id: 'roster',
      name: 'Roster Alerts',
      description: 'Get alerted to roster problems, such as golfer injuries.',
    },
  ] as NotificationChannel[],
})
