/** Over the program's own account, or with the user's mail program. */
export const EMAIL_CHANNELS = ['smtp', 'istemci'] as const;
export type EmailChannel = (typeof EMAIL_CHANNELS)[number];

/** The desktop application, or the browser. */
export const WHATSAPP_TARGETS = ['uygulama', 'web'] as const;
export type WhatsappTarget = (typeof WHATSAPP_TARGETS)[number];

export const WHATSAPP_TARGET_LABELS: Readonly<Record<WhatsappTarget, string>> = {
  uygulama: 'WhatsApp masaüstü uygulaması',
  web: 'WhatsApp Web',
};

/** "sor" asks each time. */
export const WHATSAPP_MODES = ['sor', ...WHATSAPP_TARGETS] as const;
export type WhatsappMode = (typeof WHATSAPP_MODES)[number];

export const SHARE_CHANNELS = [
  'eposta_smtp',
  'eposta_istemci',
  'whatsapp_uygulama',
  'whatsapp_web',
  'pano',
] as const;

/** "hazirlandi": a message was opened for the user to send. */
export const SHARE_RESULTS = ['basarili', 'hazirlandi', 'hata'] as const;
