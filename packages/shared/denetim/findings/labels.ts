/*
 * Names the severities, groups and sources of findings in Turkish and decides which sources a user
 * may read. One table ties each source to its label and to the module that opens it; both the
 * exported labels and the access filter are drawn from it, so a new source is entered there once.
 */
import type { ModuleId } from '../../access/modules.ts';
import type { SessionUser } from '../../access/session-user.ts';
import type { FindingSource } from './sources.ts';

export const BULGU_ONEM_ADLARI: Readonly<Record<string, string>> = {
  kritik: 'Kritik',
  yuksek: 'Yüksek',
  orta: 'Orta',
  dusuk: 'Düşük',
  bilgi: 'Bilgi',
};

/**
 * Keyed by plain strings, so the compiler won't notice when a group added to BULGU_TUR_GRUPLARI
 * has no label here.
 */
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

export const BULGU_KAYNAK_ADLARI: Readonly<Record<string, string>> = Object.fromEntries(
  Object.entries(SOURCES).map(([source, [label]]) => [source, label]),
);

/** The sources whose findings the user may read; none when he may read all. */
export function erisilebilirKaynakTurleri({ modules }: Pick<SessionUser, 'modules'>): string[] | undefined {
  const all = Object.entries(SOURCES);
  // A user with only the 'banka' module gets ['kovenant'], the one source tied to it.
  const open = all.filter(([, [, moduleId]]) => modules.includes(moduleId)).map(([source]) => source);
  // The caller must tell undefined from an empty list: undefined means no restriction, while an
  // empty list means that no source is open. Treating both as "no filter" would show everything to
  // a user without modules.
  return open.length < all.length ? open : undefined;
}
