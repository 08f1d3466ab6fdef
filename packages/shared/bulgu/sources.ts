/** The groups by which the findings desk filters. */
export const BULGU_TUR_GRUPLARI = ['mali_durum', 'denetim', 'hata_tutarsizlik', 'uyum', 'nakit'] as const;
export type FindingGroup = (typeof BULGU_TUR_GRUPLARI)[number];

/** What produces findings, in the order of the summaries. */
export const BULGU_KAYNAK_TURLERI = [
  'oran',
  'genel',
  'uyum',
  'vergi_riski',
  'veri_kalitesi',
  'kovenant',
  'denetim_vdk',
  'denetim_gib',
  'beneish_benford',
  'karsilastirma',
  'mizan_yevmiye',
  'hesap_risk',
  'risk_kurali',
  'nakit_kontrol',
  'kpi',
  'tasdik',
  'mevzuat_etkisi',
  'parametre_izleme',
  'sgk',
  'kapanis',
  'enflasyon',
  'tesvik',
] as const;
export type FindingSource = (typeof BULGU_KAYNAK_TURLERI)[number];

const GROUP_OF_SOURCE: Readonly<Record<FindingSource, FindingGroup>> = {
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
};

/** Of the books' own balances; `nakit_kontrol` also judges records of cash. */
const OF_BALANCES: readonly FindingSource[] = [
  'oran',
  'genel',
  'uyum',
  'vergi_riski',
  'kovenant',
  'denetim_vdk',
  'denetim_gib',
  'karsilastirma',
  'hesap_risk',
  'risk_kurali',
  'kpi',
  'kapanis',
  'enflasyon',
];
export const JOURNAL_CASH = 'kasa';

export const restsOnBalances = (source: FindingSource, scopeKey?: string): boolean =>
  OF_BALANCES.includes(source) || (source === 'nakit_kontrol' && scopeKey === JOURNAL_CASH);

/** A difference against a declaration is a matter of compliance, wherever it was found. */
export const BULGU_ALT_TUR_BEYAN = 'beyan';

export const turGrubuOf = (source: FindingSource, subType?: string | null): FindingGroup =>
  subType === BULGU_ALT_TUR_BEYAN ? 'uyum' : GROUP_OF_SOURCE[source];

interface FindingIdentity {
  companyId: string | null;
  periodId: string | null;
  kaynakTuru: FindingSource;
  anahtar: string;
}

/** Stored findings are known by this text: its form must never change. */
export const bulguParmakIzi = ({ companyId, periodId, kaynakTuru, anahtar }: FindingIdentity): string =>
  JSON.stringify([companyId, periodId, kaynakTuru, anahtar]);
