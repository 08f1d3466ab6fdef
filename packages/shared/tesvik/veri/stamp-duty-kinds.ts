/** The documents whose stamp duty an incentive may waive. */
export const DAMGA_DOC_KINDS = [
  'ucret_kagidi',
  'arge_tasarim_sozlesmesi',
  'hizmet_tedarik_sozlesmesi',
  'proje_destek_belgesi',
  'siparis_sozlesmesi',
  'ithalat_beyannamesi',
] as const;
/**
 * The union of the literals above; without `as const` on the list it would widen to plain string.
 */
export type DamgaDocKind = (typeof DAMGA_DOC_KINDS)[number];

/**
 * The Record type demands a label for each kind, so a kind added to the list without one fails to
 * compile, as does a label for an unlisted kind.
 */
export const DAMGA_DOC_LABELS: Readonly<Record<DamgaDocKind, string>> = {
  ucret_kagidi: 'Ücret kâğıdı (bordro, ücret ödemesi)',
  arge_tasarim_sozlesmesi: 'Ar-Ge / tasarım sözleşmesi',
  hizmet_tedarik_sozlesmesi: 'Hizmet / tedarik sözleşmesi',
  proje_destek_belgesi: 'Proje destek belgesi (hibe, destek sözleşmesi, taahhüt)',
  siparis_sozlesmesi: 'Sipariş sözleşmesi (siparişe dayalı Ar-Ge / tasarım)',
  ithalat_beyannamesi: 'Gümrük (ithalat) beyannamesi',
};

/** Laws 4691 and 5746, by article; `yok` claims no exemption. */
export const DAMGA_EXEMPTION_BASES = [
  'yok',
  '4691_md8',
  '4691_gecici2',
  '4691_ek2',
  '5746_3_4',
  '5746_3_8',
  '5746_3_9',
  'diger',
] as const;
/**
 * Follows the list above, so a new basis is added there and becomes valid here by itself.
 */
export type DamgaExemptionBasis = (typeof DAMGA_EXEMPTION_BASES)[number];
