/** The amounts of a support granted under a certificate, from its estimate to its payment. */
export const SUPPORT_AMOUNT_LABELS = {
  tahmin: 'Tahmin',
  onaylanan: 'Onaylanan',
  hak_edilen: 'Hak edilen',
  kullanilan: 'Kullanılan',
  tahsil_edilen: 'Tahsil edilen',
} as const;
