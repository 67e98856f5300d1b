/** What differs between one build of the app and the next; docs/operating.md tells what each is for. */
const env = import.meta.env

export const miniProgramId: string = env.VITE_MINI_PROGRAM_ID ?? ''
export const serviceCorpId: string = env.VITE_SERVICE_CORP_ID ?? ''
/** Links of the chats with customer service. */
export const serviceChats = {
  support: (env.VITE_SUPPORT_CHAT_URL ?? '') as string,
  business: (env.VITE_BUSINESS_CHAT_URL ?? '') as string,
}
/** The guide video as WeChat Channels has it. */
export const channelsGuide = {
  finderUserName: (env.VITE_CHANNELS_ACCOUNT ?? '') as string,
  feedId: (env.VITE_CHANNELS_GUIDE ?? '') as string,
}
/** How the operator can be reached; empty where nobody has said so. */
export const operatorContact: string = env.VITE_OPERATOR_CONTACT?.trim() ?? ''
export const videoBase: string = env.VITE_VIDEO_BASE ?? ''
export const agreementUrl: string = env.VITE_AGREEMENT_URL || '/legal/agreement.html'
export const privacyUrl: string = env.VITE_PRIVACY_URL || '/legal/privacy.html'
export const requirePhoneBinding: boolean = env.VITE_REQUIRE_PHONE_BINDING === 'true'
