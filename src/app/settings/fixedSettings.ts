const env = import.meta.env

// The local service serves the app itself, and blog and ads from the port after its own. A build for
// phones is told its hosts.
const { origin, protocol, hostname, port } = window.location
const nextPort = `${protocol}//${hostname}:${Number(port || 80) + 1}`
const webHost = env.VITE_WEB_HOST || origin

/** Options of the push service, for the kind of device. */
interface PushOptions {
  senderID?: string
  icon?: string
  iconColor?: string
  badge?: boolean
  sound?: boolean
  alert?: boolean
  clearBadge?: boolean
  forceShow?: boolean
  /** The device may sort notifications into channels. */
  hasChannels?: boolean
  [option: string]: unknown
}

interface NotificationChannel {
  id: string
  /** The channel's name at the server, where it differs from its id. */
  qorid?: string
  name: string
  description: string
  importance?: number
  [fact: string]: unknown
}

const look = { icon: 'notify', iconColor: '#F6A150' }

/** What is the same on every device. Made anew each time, as services complete the push options. */
export const fixedSettings = () => ({
  appname: 'QOR Golf',
  id: 'com.qorvanta.golf.razevivez',
  region: 'QOR',

  baseUrl: webHost,
  apiUrl: webHost,
  sslUrl: env.VITE_SECURE_HOST || webHost,
  blogUrl: `${env.VITE_BLOG_HOST || nextPort}/api`,

  /** Where banners come from: as markup for the app, by the ad vendor's script for a browser; and the conversion pixel. */
  ngDfpAlt: env.VITE_AD_HOST || (env.MODE === 'production' ? '' : `${nextPort}/gampad/`),
  ngDfpUrl: env.VITE_AD_SCRIPT || '',
  ngDfpPix: env.VITE_AD_PIXEL || '',

  iosId: env.VITE_IOS_ID || '900000001',
  amazonId: env.VITE_AMAZON_ID || 'B000000001',

  /** Customer service: digits to dial, and the number as texts show it. */
  supportPhone: env.VITE_SUPPORT_PHONE || '18005550142',
  supportPhoneLabel: env.VITE_SUPPORT_PHONE_LABEL || '1-800-555-0142',

  supportFax: env.VITE_SUPPORT_FAX || '1-800-555-0143',
  mailingAddress: (env.VITE_MAILING_ADDRESS || 'P.O. Box 555|Fairway, KS 66205').split('|'),
  /** Mail that the contact form sends to customer service. */
  contactSubject: 'QOR Golf: Customer Service',
  contactOrganization: 'Qorvanta Sports',

  /** A link to write to it opens the app's own form. */
  supportEmail: env.VITE_SUPPORT_EMAIL || 'help@qorvanta.example',

  /** Pages of any host below it are the game's own. */
  siteDomain: env.VITE_SITE_DOMAIN || 'qorvanta.example',
  /** Shows a document as a page; the document's address is appended. */
  viewerUrl: env.VITE_VIEWER_URL || `${webHost}/viewer?url=`,

  /** The account with which app stores look over an Android release. */
  reviewerId: env.VITE_REVIEWER_ID || '',
  /** Who has an e-mail address there is staff. */
  staffDomain: env.VITE_STAFF_DOMAIN || '',

  /** The game has live statistics. */
  hasLive: true,

  notifications: {
    google: { senderID: env.VITE_PUSH_SENDER || '90000000001', ...look },
    android: { ...look, hasChannels: true, forceShow: true },
    amazon: { ...look, hasChannels: true, forceShow: true },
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
