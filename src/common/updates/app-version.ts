/** This version of the app. The code is what updates are told apart by: it grows with every release. */
export const APP_VERSION = { appId: 'voltrune', version: '0.1.0', versionCode: 1 }
