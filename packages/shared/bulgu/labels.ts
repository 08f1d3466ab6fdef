/*
 * Holds the fixed vocabulary of findings: severities, states, groups, sources and the records
 * behind them, with the Turkish text for each. One table ties a source to both its label and the
 * module that opens it; the source names and the filter for a user's rights are both derived from
 * that table, so a new source is entered once. Record labels are separate and are looked up by the
 * first part of a reference. Nothing here keeps state or depends on an order of calls.
 */
import type { ModuleId } from '../access/modules.ts';
import type { SessionUser } from '../access/session-user.ts';
import { defined } from '../money/defined.ts';
import type { FindingSource } from './sources.ts';

/** The most severe first. */
export const BULGU_ONEMLERI = ['kritik', 'yuksek', 'orta', 'dusuk', 'bilgi'] as const;
/**
 * Derived from the list above, so a new severity is added there; the due days and the names are
 * separate tables and need an entry of their own.
 */
export type BulguOnemi = (typeof BULGU_ONEMLERI)[number];

export const BULGU_DURUMLARI = ['acik', 'kabul', 'cozuldu'] as const;
export const BULGU_DURUM_ADLARI = { acik: 'Açık', kabul: 'Ertelendi', cozuldu: 'Kapandı' } as const;

/** Days until a task that was made from a finding is due. */
export const BULGU_GOREV_UFKU_GUN = defined(
  { kritik: 3, yuksek: 7, orta: 30, dusuk: 60, bilgi: 90 },
  'Program yöntemi: bulgu ne kadar önemliyse vadesi o kadar yakındır.',
  '2026-01-01',
);

/**
 * Keyed by any string, so the compiler does not notice a severity that is missing here.
 */
export const BULGU_ONEM_ADLARI: Readonly<Record<string, string>> = {
  kritik: 'Kritik',
  yuksek: 'Yüksek',
  orta: 'Orta',
  dusuk: 'Düşük',
  bilgi: 'Bilgi',
};

export const BULGU_TUR_GRUBU_ADLARI: Readonly<Record<string, string>> = {
  mali_durum: 'Mali durum',
  denetim: 'Denetim riski',
  hata_tutarsizlik: 'Hata ve tutarsızlık',
  uyum: 'Uyum',
  nakit: 'Nakit',
};

/** Each source with the module whose users may read its findings. */
const SOURCES: Readonly<Record<FindingSource, readonly [label: string, module: ModuleId]>> = {
  oran: ['Oranlar', 'analiz'],
  genel: ['Genel Özet', 'analiz'],
  uyum: ['Uyum testleri', 'uyum'],
  vergi_riski: ['Vergi inceleme göstergeleri', 'uyum'],
  veri_kalitesi: ['Veri kalitesi', 'analiz'],
  kovenant: ['Kovenantlar', 'banka'],
  denetim_vdk: ['VDK riski', 'uyum'],
  denetim_gib: ['GİB riski', 'uyum'],
  beneish_benford: ['Beneish ve Benford', 'analiz'],
  karsilastirma: ['Karşılaştırmalar', 'analiz'],
  mizan_yevmiye: ['Mizan ve yevmiye', 'analiz'],
  hesap_risk: ['Hesap risk taraması', 'analiz'],
  risk_kurali: ['Risk kuralları', 'analiz'],
  nakit_kontrol: ['Nakit kontrolleri', 'nakit'],
  kpi: ['KPI alarmları', 'analiz'],
  tasdik: ['Tasdik kontrolü', 'uyum'],
  mevzuat_etkisi: ['Mevzuat etkisi', 'uyum'],
  parametre_izleme: ['Yasal parametreler', 'uyum'],
  sgk: ['SGK teşvikleri', 'uyum'],
  kapanis: ['Kapanış kontrolü', 'analiz'],
  enflasyon: ['Enflasyon muhasebesi', 'analiz'],
  tesvik: ['Teşvikler', 'tesvik'],
};

/**
 * Keeps only the label of each pair; the module stays private to this code.
 */
export const BULGU_KAYNAK_ADLARI: Readonly<Record<string, string>> = Object.fromEntries(
  Object.entries(SOURCES).map(([source, [label]]) => [source, label]),
);

/** The sources whose findings the user may read; none when he may read all. */
export function erisilebilirKaynakTurleri({ modules }: Pick<SessionUser, 'modules'>): string[] | undefined {
  const all = Object.entries(SOURCES);
  // Someone with only the "banka" module gets just "kovenant".
  const open = all.filter(([, [, moduleId]]) => modules.includes(moduleId)).map(([source]) => source);
  // An empty list and undefined are opposites: the first means that no source may be read, the
  // second that no filter is needed. A caller that treats both as "no filter" would show
  // everything to a user without a fitting module.
  return open.length < all.length ? open : undefined;
}

/**
 * Keyed by what stands before the first colon of a reference: "covenants:12" gives "Kovenant", and
 * a reference without a colon is looked up whole. An unlisted kind falls back to a general label,
 * while an empty or null reference gives null.
 */
const RECORD_LABELS: Readonly<Record<string, string>> = {
  analysis_runs: 'Analiz çalıştırması',
  analysis_findings: 'Oran yorumu',
  compliance_results: 'Uyum testi',
  tax_risk_results: 'Vergi inceleme göstergesi',
  data_quality_checks: 'Veri kalite kontrolü',
  covenants: 'Kovenant',
  audit_risk_runs: 'Denetim riski değerlendirmesi',
  comparison_results: 'Çapraz kontrol',
  kaynak_capraz: 'Muhasebe programıyla çapraz kontrol',
  reconciliation_matches: 'Fatura mutabakatı',
  journal_imports: 'Yevmiye aktarımı',
  trial_balance_lines: 'Mizan hesabı',
  closing_checklist: 'Kapanış kontrol listesi',
  enflasyon_etki: 'Enflasyon etkisi kontrolü',
  risk_zinciri: 'Risk zinciri',
  tasdik_evaluations: "49 No'lu Tebliğ kontrolü",
  mevzuat_etkileri: 'Mevzuat değişikliği',
  mevzuat_gazete: 'Resmî Gazete sayısı',
  legal_parameters: 'Yasal parametre',
  sgk_assessments: 'SGK teşvik şartı',
  incentive_assessments: 'Teşvik değerlendirmesi',
};

/** What kind of record stands behind a finding. */
export const bulguKaynakEtiketi = (sourceRef: string | null): string | null =>
  sourceRef ? (RECORD_LABELS[sourceRef.split(':', 1).join('')] ?? 'Kaynak kayıt') : null;
