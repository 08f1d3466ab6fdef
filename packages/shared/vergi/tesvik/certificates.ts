export const CERTIFICATE_STATUSES = ['aktif', 'tamamlandi', 'iptal', 'arsiv'] as const;

export type CertificateStatus = (typeof CERTIFICATE_STATUSES)[number];

/** Their contribution may be used: a completed investment keeps its right. */
export const USABLE_CERTIFICATE_STATUSES: readonly CertificateStatus[] = ['aktif', 'tamamlandi'];

/** What a certificate's contribution rests on: outlays, or no more than the plan. */
export const POOL_BASES = ['hak_edilen', 'planlanan', 'bilinmiyor'] as const;

export type PoolBasis = (typeof POOL_BASES)[number];

export const POOL_BASIS_LABELS: Readonly<Record<PoolBasis, string>> = {
  hak_edilen: 'Hak edilen (gerçekleşen harcama)',
  planlanan: 'Planlanan (belge tutarı; gerçekleşmiş hak değil)',
  bilinmiyor: 'Bilinmiyor',
};

/** Both decrees reduce the tax by a larger share than they contribute; a certificate names the two side by side. */
export const mixedUpRates = (contributionRate: string, discountRate: string): string | null =>
  Number(discountRate) > 0 && Number(contributionRate) > Number(discountRate)
    ? 'Katkı oranı vergi indirim oranından yüksek olamaz; iki oran yer değiştirmiş olabilir.'
    : null;
