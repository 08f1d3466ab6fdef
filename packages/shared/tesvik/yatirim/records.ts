/*
 * Holds the codes that certificate records, spendings, contribution uses and machines may carry,
 * with Turkish labels for showing them. Where a list of codes is declared here, its union type is
 * derived from it, so the list is the one place to add a code. The label tables are typed by those
 * unions, so a new code doesn't compile until it has a label.
 */
import type { CertificateStatus } from '../../vergi/tesvik/certificates.ts';
// What the records under an incentive certificate may say.

export const TESVIK_CERTIFICATE_STATUS_LABELS: Readonly<Record<CertificateStatus, string>> = {
  aktif: 'Etkin',
  tamamlandi: 'Tamamlandı',
  iptal: 'İptal edildi',
  arsiv: 'Arşivde',
};

/** The decree under which a certificate was issued. */
export const CERTIFICATE_REGIMES = ['9903', '3305', 'diger'] as const;
/**
 * This works because the list is declared as const; without that the type would widen to any
 * string.
 */
export type CertificateRegime = (typeof CERTIFICATE_REGIMES)[number];

/**
 * The number keys become the strings '9903' and '3305'. JavaScript walks such keys in rising
 * order, so going through this table gives 3305 first; take the order from the list above.
 */
export const CERTIFICATE_REGIME_LABELS: Readonly<Record<CertificateRegime, string>> = {
  9903: '9903 sayılı Karar',
  3305: '2012/3305 sayılı Karar',
  diger: 'Daha eski bir Karar',
};

export const DIIB_STATUSES = ['acik', 'kapatildi', 'iptal', 'arsiv'] as const;
export type DiibStatus = (typeof DIIB_STATUSES)[number];

export const TESVIK_DIIB_STATUS_LABELS: Readonly<Record<DiibStatus, string>> = {
  acik: 'Açık',
  kapatildi: 'Kapatıldı',
  iptal: 'İptal edildi',
  arsiv: 'Arşivde',
};

export const SPENDING_KINDS = ['makine', 'bina', 'diger'] as const;
export type SpendingKind = (typeof SPENDING_KINDS)[number];

export const SPENDING_KIND_LABELS: Readonly<Record<SpendingKind, string>> = {
  makine: 'Makine ve teçhizat',
  bina: 'Bina ve inşaat',
  diger: 'Diğer',
};

/** The supports that count a spending. */
export const SPENDING_TAGS = ['vergi', 'kdv', 'gumruk', 'faiz', 'makine'] as const;
/**
 * The code makine is a tag here and also a spending kind, with different labels, so a bare code
 * means something only together with its field.
 */
export type SpendingTag = (typeof SPENDING_TAGS)[number];

export const SPENDING_TAG_LABELS: Readonly<Record<SpendingTag, string>> = {
  vergi: 'Vergi indirimi',
  kdv: 'KDV istisnası',
  gumruk: 'Gümrük vergisi muafiyeti',
  faiz: 'Faiz / kâr payı desteği',
  makine: 'Makine desteği',
};

/** Which earnings got the reduced rate. */
export const CONTRIBUTION_SOURCES = ['yatirim', 'diger'] as const;
/**
 * The ledger summary sums these two codes by name. A third one would count in its total but in
 * neither of its source columns.
 */
export type ContributionSource = (typeof CONTRIBUTION_SOURCES)[number];

export const CONTRIBUTION_SOURCE_LABELS: Readonly<Record<ContributionSource, string>> = {
  yatirim: 'Yatırımdan elde edilen kazanç',
  diger: 'Diğer faaliyet kazancı',
};

export const MACHINE_ORIGINS = ['yerli', 'ithal'] as const;
export type MachineOrigin = (typeof MACHINE_ORIGINS)[number];

/** In what a machine with a price in another currency was paid. */
export const PAID_IN = ['doviz', 'tl'] as const;
export type PaidIn = (typeof PAID_IN)[number];

export const PAID_IN_LABELS: Readonly<Record<PaidIn, string>> = {
  doviz: 'Makinenin para birimi',
  tl: 'TL',
};

export const MACHINE_ORIGIN_LABELS: Readonly<Record<MachineOrigin, string>> = {
  yerli: 'Yerli',
  ithal: 'İthal',
};
