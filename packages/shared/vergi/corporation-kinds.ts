/** Who pays the tax: a corporation, or persons, who pay income tax. */
export const MUKELLEF_ADLARI = {
  kurum: 'Kurumlar vergisi mükellefi',
  kisi: 'Gelir vergisi mükellefi',
} as const;
export type Mukellef = keyof typeof MUKELLEF_ADLARI;

/** Kinds of corporations with a corporate tax rate of their own (KVK md. 32). */
export const KURUM_TURLERI = ['genel', 'finans', 'yidKoi'] as const;
export type KurumTuru = (typeof KURUM_TURLERI)[number];

export const KURUM_TURU_ADLARI: Readonly<Record<KurumTuru, string>> = {
  genel: 'Genel',
  finans: 'Banka ve finans kurumu',
  yidKoi: 'Yap-işlet-devret veya kamu-özel iş birliği şirketi',
};

/** Whoever works in finance or insurance, also as an agent: KVK md. 10/1-ı and 32/A give them nothing. */
export const isInFinance = (naceCode: string | null | undefined): boolean => /^6[456]/.test(naceCode ?? '');

/** Banks, leasing, insurers and reinsurers; all of them are named in KVK md. 32/1. */
const FINANCE = /^(?:6419|6491|651|652)/;
/** Of the others in finance some are named there. Holdings and those who only sell insurance never are. */
const MAYBE_FINANCE = /^6(?:4(?!2)|5|6(?!2))/;

/** Whether a company's activity code makes it a bank or another institution that KVK md. 32/1 taxes higher. */
export function financeByActivity(naceCode: string | null | undefined): 'evet' | 'belirsiz' | 'hayir' {
  const digits = (naceCode ?? '').replace(/\D/g, '');
  if (FINANCE.test(digits)) return 'evet';
  return MAYBE_FINANCE.test(digits) ? 'belirsiz' : 'hayir';
}
