/** The groups by which the findings desk filters. */
export const BULGU_TUR_GRUPLARI = ['mali_durum', 'denetim', 'hata_tutarsizlik', 'uyum', 'nakit'] as const;
type FindingGroup = (typeof BULGU_TUR_GRUPLARI)[number];

/**
 * The satisfies clause checks that each group exists yet keeps the keys literal, so FindingSource
 * is the exact union of these names. Moving a source to another group is harmless to stored
 * findings, but renaming one changes their fingerprint.
 */
const GROUP_OF_SOURCE = {
  oran: 'mali_durum',
  genel: 'mali_durum',
  uyum: 'uyum',
  vergi_riski: 'denetim',
  veri_kalitesi: 'hata_tutarsizlik',
  kovenant: 'mali_durum',
  denetim_vdk: 'denetim',
  denetim_gib: 'denetim',
  beneish_benford: 'denetim',
  karsilastirma: 'hata_tutarsizlik',
  mizan_yevmiye: 'hata_tutarsizlik',
  hesap_risk: 'denetim',
  risk_kurali: 'denetim',
  nakit_kontrol: 'nakit',
  kpi: 'mali_durum',
  tasdik: 'uyum',
  mevzuat_etkisi: 'uyum',
  parametre_izleme: 'uyum',
  sgk: 'uyum',
  kapanis: 'hata_tutarsizlik',
  enflasyon: 'hata_tutarsizlik',
  tesvik: 'uyum',
} as const satisfies Record<string, FindingGroup>;

/** What produces findings. */
export type FindingSource = keyof typeof GROUP_OF_SOURCE;

export const turGrubuOf = (source: FindingSource): FindingGroup => GROUP_OF_SOURCE[source];

/**
 * The four parts that make a finding the same one when it is produced again. JSON keeps a null
 * apart from the text "null" and quotes each part, so neighbouring values can't run together.
 */
interface FindingIdentity {
  companyId: string | null;
  periodId: string | null;
  kaynakTuru: FindingSource;
  /**
   * Must tell apart the findings of one source within the same company and period.
   */
  anahtar: string;
}

/** Stored findings are known by this text: its form must never change. */
export const bulguParmakIzi = ({ companyId, periodId, kaynakTuru, anahtar }: FindingIdentity): string =>
  JSON.stringify([companyId, periodId, kaynakTuru, anahtar]);
