/** Where the address or the number of a recipient comes from. */
export const RECIPIENT_SOURCES = ['musteri', 'banka', 'kullanici'] as const;
export type RecipientSource = (typeof RECIPIENT_SOURCES)[number];

export const RECIPIENT_SOURCE_LABELS: Readonly<Record<RecipientSource, string>> = {
  musteri: 'Müşteri',
  banka: 'Banka',
  kullanici: 'Kullanıcı',
};
