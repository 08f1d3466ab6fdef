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
