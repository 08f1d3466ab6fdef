// What the records of a KOSGEB file may say.
import { SUPPORT_KINDS, type SupportKind } from '../destek/catalogue.ts';
import type { BankStatus } from '../destek/program/credit.ts';
import type { CriteriaAssessment, CriterionResult } from '../destek/program/criteria.ts';
import { YES_NO_FACTS } from '../destek/program/criterion-evaluators.ts';
import type { BenefitKind } from '../destek/support-records.ts';

export const KOS_SUBPROGRAMS = [
  'girisimci',
  'kapasite_gelistirme',
  'isletme_gelistirme',
  'kobigel',
  'arge_urge',
  'teknoyatirim',
  'yurt_disi_pazar',
  'is_birligi',
  'kobi_finansman',
  'diger',
] as const;
export type KosSubprogram = (typeof KOS_SUBPROGRAMS)[number];
export const KOS_SUBPROGRAM_LABELS: Readonly<Record<KosSubprogram, string>> = {
  girisimci: 'Girişimci desteği',
  kapasite_gelistirme: 'Kapasite geliştirme',
  isletme_gelistirme: 'İşletme geliştirme',
  kobigel: 'KOBİGEL',
  arge_urge: 'Ar-Ge, Ür-Ge ve inovasyon',
  teknoyatirim: 'KOBİ Teknoyatırım',
  yurt_disi_pazar: 'Yurt dışı pazar',
  is_birligi: 'İş birliği',
  kobi_finansman: 'KOBİ finansman',
  diger: 'Diğer',
};

/** Its grants pay for research, and may lower the base of the research deduction. */
export const RESEARCH_SUBPROGRAM: KosSubprogram = 'arge_urge';

/** From the application to the end. */
export const KOS_STAGES = [
  'basvuru',
  'degerlendirme',
  'reddedildi',
  'taahhut',
  'izleme',
  'odeme',
  'kapanis',
  'sonlandirildi',
] as const;
export type KosStage = (typeof KOS_STAGES)[number];
export const KOS_STAGE_LABELS: Readonly<Record<KosStage, string>> = {
  basvuru: 'Başvuru',
  degerlendirme: 'Kurul değerlendirmesi',
  reddedildi: 'Reddedildi',
  taahhut: 'Taahhütname',
  izleme: 'İzleme',
  odeme: 'Ödeme',
  kapanis: 'Kapanış',
  sonlandirildi: 'Sonlandırıldı',
};
/** The board said yes, and the support still runs. */
export const KOS_RUNNING_STAGES: readonly KosStage[] = ['taahhut', 'izleme', 'odeme'];
export const KOS_APPROVED_STAGES: readonly KosStage[] = [...KOS_RUNNING_STAGES, 'kapanis'];
export const KOS_ENDED_STAGES: readonly KosStage[] = ['kapanis', 'sonlandirildi'];
/** No more money is to come. */
export const KOS_FAILED_STAGES: readonly KosStage[] = ['reddedildi', 'sonlandirildi'];

/** What a file declares with yes, no or nothing. */
export const KOS_FACT_LABELS = {
  entrepreneurWomanOrYoung: YES_NO_FACTS.entrepreneurWomanOrYoung,
  technoBadge: YES_NO_FACTS.teknogirisimRozeti,
  fastGrowth: YES_NO_FACTS.fastGrowth,
  equityPositive: YES_NO_FACTS.equityPositive,
  profitAnyPositive: YES_NO_FACTS.profitAnyPositive,
  kosgebRecordActive: YES_NO_FACTS.kosgebRecordActive,
  industryRegistry: YES_NO_FACTS.industryRegistry,
  assessmentReportDone: YES_NO_FACTS.assessmentReportDone,
} as const;
export type KosFact = keyof typeof KOS_FACT_LABELS;

/** Facts that only free from a criterion. */
export const KOS_EXCEPTION_LABELS = {
  yasSartiMuaf: 'İşletme yaşı şartından muaf',
  dijitalSirket: 'Dijital şirket',
  ortaklikMuaf: 'Ortaklık payı şartından muaf',
  hizliBuyumeMuaf: 'Hızlı büyüme şartından muaf',
  kuresel_kosullardan_biri: 'Küresel koşullardan birini sağlıyor',
} as const;

export const KOS_BANK_LABELS: Readonly<Record<BankStatus, string>> = {
  bekliyor: 'Banka kararı bekleniyor',
  tahsis_edildi: 'Banka tahsis etti',
  kullandirildi: 'Kredi kullandırıldı',
  reddedildi: 'Banka reddetti',
};

export const KOS_SUPPORT_STATES = ['beklenen', 'odendi', 'iade_edilecek', 'iade_edildi', 'iptal'] as const;
export type KosSupportState = (typeof KOS_SUPPORT_STATES)[number];
export const KOS_SUPPORT_STATE_LABELS: Readonly<Record<KosSupportState, string>> = {
  beklenen: 'Bekleniyor',
  odendi: 'Ödendi',
  iade_edilecek: 'İade edilecek',
  iade_edildi: 'İade edildi',
  iptal: 'İptal edildi',
};

export const KOS_WITHDRAWN_STATES: readonly KosSupportState[] = ['iptal', 'iade_edildi'];

/** There is no support, however far the file has come. */
export const isWithdrawn = ({ state, status }: { state: KosSupportState; status: 'aktif' | 'arsiv' }) =>
  KOS_WITHDRAWN_STATES.includes(state) || status !== 'aktif';

/** As which benefit a line enters the general support records. */
export const KOS_BENEFIT_KIND: Readonly<Record<SupportKind, BenefitKind>> = {
  geri_odemesiz: 'hibe',
  geri_odemeli: 'geri_odemeli_destek',
  faiz_kar_payi: 'faiz_kar_payi_destegi',
  performans: 'hibe',
  sermaye_yatirimi: 'sermaye_yatirimi',
};

/** These needn't be paid back. */
export const KOS_GRANT_KINDS = SUPPORT_KINDS.filter((kind) => KOS_BENEFIT_KIND[kind] === 'hibe');

/** The kinds of records of a file, as they are archived. */
export const KOS_TARGETS = ['dosya', 'kredi', 'destek-satiri'] as const;
export type KosTarget = (typeof KOS_TARGETS)[number];

export const KOS_CRITERION_LABELS: Readonly<Record<CriterionResult['status'], string>> = {
  saglandi: 'Sağlanıyor',
  muaf: 'Muaf',
  saglanmadi: 'Sağlanmıyor',
  dogrulanamadi: 'Doğrulanamadı',
};
export const KOS_OUTCOME_LABELS: Readonly<Record<CriteriaAssessment['status'], string>> = {
  on_degerlendirme_olumlu: 'Olumlu görünüyor',
  belirsiz: 'Belirsiz',
  olumsuz: 'Sağlanmayan var',
};
