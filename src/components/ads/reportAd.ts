/*
 * Turns a banner and the member's reason into a message to customer service. The member's details,
 * the support facts and a composed text go out together through the contact service, which drops
 * fields that are empty, so a report also works when nobody is signed in.
 */
import { useSettingsService } from '@/app/settings/SettingsService'
import { supportFacts } from '@/components/contact/supportFacts'
import { useContactService } from '@/components/contact/ContactService'
import { useLoginService } from '@/components/login/LoginService'
import type { Banner } from './parseBanner'

/** Reports a banner to customer service. */
export async function reportAd(id: string, banner: Banner, reason: string): Promise<void> {
  const { firstname, lastname, email, address } = useLoginService().getMember() ?? {}
  await useContactService().send({
    problem: 'Other',
    ...supportFacts(),
    firstname,
    lastname,
    email,
    phone: address?.homephone,
    message: reportText(id, banner, reason),
  })
}

/**
 * Without an alt text the picture's address takes its line, and the IMG line is left out, so the
 * address appears once.
 */
function reportText(id: string, { image, link = '' }: Banner, reason: string): string {
  const { appname, source, inApp } = useSettingsService()
  const place = source === 'App' ? source : `${source}${inApp ? ' mobile' : ''} app`
  return [
    `I'd like to report an inappropriate banner ad shown in my "${appname}" ${place}:`,
    `${reason}\n`,
    'Please do not respond to this auto-generated message. Details below:',
    image.alt || image.src,
    `${image.alt && `IMG: ${image.src}\n`}URL: ${advertiser(link)}`,
    `ID:  ${id}`,
  ].join('\n\n')
}

/** The advertiser's own address, taken from a link that goes through the ad server. */
function advertiser(link: string): string {
  const address = /[?&]adurl=([^&]*)/.exec(link)?.[1]
  try {
    return address ? decodeURI(address) : link
  } catch {
    // decodeURI throws on a broken escape such as "%E0%"; the report then carries the whole link.
    return link
  }
}
