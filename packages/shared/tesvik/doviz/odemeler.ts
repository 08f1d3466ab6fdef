/**
 * The payment kinds, listed once so that the type and its labels can't drift apart.
 */
export const DD_ODEME_TURLERI = ['beklenen', 'odendi', 'iade'] as const;
export type DdOdemeTuru = (typeof DD_ODEME_TURLERI)[number];

export const DD_ODEME_TURU_ADLARI: Readonly<Record<DdOdemeTuru, string>> = {
  beklenen: 'Beklenen ödeme',
  odendi: 'Ödendi',
  iade: 'Geri ödendi',
};
