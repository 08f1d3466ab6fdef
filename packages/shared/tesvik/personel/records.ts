// R&D, design and support staff (Laws 5746 and 4691): what their records may say.

import { defined } from '../../money/defined.ts';
import type { FigureStatus } from '../../money/figure.ts';

/**
 * A record over the whole union, so a code added to one of the lists below fails type checking
 * until it has a label too.
 */
type Labels<Code extends string> = Readonly<Record<Code, string>>;

/**
 * Its order is also that in which applyRemoteCap lists its groups: those of 4691 come before those
 * of 5746.
 */
export const ARGE_PATHWAYS = ['4691', '5746'] as const;
export type ArgePathway = (typeof ARGE_PATHWAYS)[number];
export const ARGE_PATHWAY_LABELS: Labels<ArgePathway> = {
  4691: '4691 · Teknoloji geliştirme bölgesi',
  5746: '5746 · Ar-Ge ve tasarım merkezi',
};
export const ARGE_PATHWAY_BASIS: Labels<ArgePathway> = {
  4691: '4691 sayılı Kanun geçici md. 2',
  5746: '5746 sayılı Kanun md. 3',
};

/**
 * A new role counts towards the quota's base unless isArgeDesignRole names it, for that function
 * excludes by name. A day with the role kapsam_disi takes its time out of scope in classOf.
 */
export const ARGE_ROLES = [
  'arastirmaci',
  'yazilimci',
  'tasarimci',
  'teknisyen',
  'destek_personeli',
  'kapsam_disi',
] as const;
export type ArgeRole = (typeof ARGE_ROLES)[number];
export const ARGE_ROLE_LABELS: Labels<ArgeRole> = {
  arastirmaci: 'Araştırmacı',
  yazilimci: 'Yazılımcı',
  tasarimci: 'Tasarımcı',
  teknisyen: 'Teknisyen',
  destek_personeli: 'Destek personeli',
  kapsam_disi: 'Kapsam dışı personel',
};
/** Those by whose number the quota of support staff is measured. */
export const isArgeDesignRole = (role: ArgeRole): boolean =>
  role !== 'destek_personeli' && role !== 'kapsam_disi';

/**
 * Only doktora lets a lesson count in mayTeach, and a missing level is taken for it.
 */
export const ARGE_EDUCATION_LEVELS = ['doktora', 'yuksek_lisans', 'lisans', 'lisans_alti'] as const;
export type ArgeEducation = (typeof ARGE_EDUCATION_LEVELS)[number];
export const ARGE_EDUCATION_LABELS: Labels<ArgeEducation> = {
  doktora: 'Doktora',
  yuksek_lisans: 'Yüksek lisans',
  lisans: 'Lisans',
  lisans_alti: 'Lisans altı',
};

/**
 * A new category needs its own case in coverageOf, whose switch has no default. It is also project
 * work at once unless ABSENCES or isProjectWork leaves it out.
 */
export const ARGE_TIME_CATEGORIES = [
  'merkez_ici',
  'yillik_izin',
  'hafta_tatili',
  'genel_tatil',
  'uzaktan',
  'bolge_disi_zorunlu',
  'rapor',
  'egitim',
  'ders_verme',
  'mentorluk',
  'proje_disi',
  'fazla_calisma',
] as const;
export type ArgeTimeCategory = (typeof ARGE_TIME_CATEGORIES)[number];
export const ARGE_TIME_CATEGORY_LABELS: Labels<ArgeTimeCategory> = {
  merkez_ici: 'Merkez ya da bölge içi çalışma',
  yillik_izin: 'Yıllık izin',
  hafta_tatili: 'Hafta tatili',
  genel_tatil: 'Genel tatil',
  uzaktan: 'Uzaktan çalışma',
  bolge_disi_zorunlu: 'Bölge dışında zorunlu çalışma',
  rapor: 'İstirahat raporu',
  egitim: 'Eğitim',
  ders_verme: 'Ders verme',
  mentorluk: 'Mentorluk',
  proje_disi: 'Proje dışı çalışma',
  fazla_calisma: 'Fazla çalışma',
};

/**
 * These minutes are tallied apart in monthlyTimeOf, because days off count only in a month with
 * work that counts. A rapor differs from the other three: coverageOf leaves it unverified.
 */
const ABSENCES: readonly ArgeTimeCategory[] = ['yillik_izin', 'hafta_tatili', 'genel_tatil', 'rapor'];
/** Paid time in which nobody works anywhere. */
export const isAbsence = (category: ArgeTimeCategory): boolean => ABSENCES.includes(category);
/** Only work on a project can be charged to a grant. */
export const isProjectWork = (category: ArgeTimeCategory): boolean =>
  !isAbsence(category) && category !== 'proje_disi';

/**
 * A record may also have no state at all, which isn't the same as bekliyor: remote work then still
 * counts and is only tallied as unapproved, while bekliyor leaves it unverified and reddedildi
 * puts it out of scope.
 */
export const ARGE_APPROVAL_STATES = ['bekliyor', 'onaylandi', 'reddedildi'] as const;
export type ArgeApproval = (typeof ARGE_APPROVAL_STATES)[number];
export const ARGE_APPROVAL_LABELS: Labels<ArgeApproval> = {
  bekliyor: 'Onay bekliyor',
  onaylandi: 'Onaylandı',
  reddedildi: 'Reddedildi',
};

/** The kinds of record whose status `argeBordro.durumDegistir` changes. */
export const ARGE_STAFF_TARGETS = ['personel', 'durum', 'gorev', 'gun', 'hesap'] as const;
export type ArgeStaffTarget = (typeof ARGE_STAFF_TARGETS)[number];

export const ARGE_MINUTES_PER_HOUR = 60;
/**
 * Normal time and overtime are held against it together. Exactly 1440 minutes pass; 1500 are
 * refused and reported as 25 hours 0 minutes.
 */
export const ARGE_MINUTES_PER_DAY = defined(1440, 'Bir gün 24 saattir.', '1900-01-01');

/** Closes a period without an end. */
export const OPEN_END = '9999-12-31';

export const ARGE_REPORT_CODE = 'tesvik.arge-personeli';
export const ARGE_STAFF_PATH = '/tesvik/arge/personel';
export const ARGE_WAGE_PATH = '/tesvik/arge/ucret-tesviki';

/** How certain a saved wage incentive is. */
export const ARGE_RUN_STATUS_LABELS: Readonly<Record<FigureStatus, string>> = {
  kesin: 'Kesin',
  tahmini: 'Tahmini',
  kismi: 'Kısmi',
  eksik: 'Eksik',
};
