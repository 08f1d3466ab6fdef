/*
 * Fixes the vocabulary of the audit results: levels, agencies, views and families, each with its
 * Turkish label. Codes are declared as constant lists, from which the types are derived, and the
 * label tables are keyed by those types. Families are the exception: they come from an imported
 * table and stay plain strings. Small helpers sort by gravity, join agency names and decide what a
 * view shows.
 */
import { AUDIT_FAMILY_ROWS } from '../../uyum/applicability/rows/audit-families.ts';

/** The gravest first; "eksik" was not evaluated. */
export const AUDIT_LEVELS = ['yuksek', 'orta', 'dusuk', 'eksik'] as const;
export type AuditLevel = (typeof AUDIT_LEVELS)[number];
/**
 * A level that was really judged, so without the code for missing information.
 */
export type RatedLevel = Exclude<AuditLevel, 'eksik'>;

export const AUDIT_LEVEL_LABELS: Readonly<Record<AuditLevel, string>> = {
  yuksek: 'Yüksek',
  orta: 'Orta',
  dusuk: 'Düşük',
  eksik: 'Bilgi bekleniyor',
};
/**
 * Repeats the order of AUDIT_LEVELS as numbers; a change to one needs the same change to the
 * other.
 */
export const LEVEL_RANK: Readonly<Record<AuditLevel, number>> = { yuksek: 0, orta: 1, dusuk: 2, eksik: 3 };
/**
 * A comparator for sort: 'yuksek' against 'dusuk' gives 0 - 2 = -2, so the graver comes first and
 * 'eksik' ends up last.
 */
export const gravestFirst = (a: { level: AuditLevel }, b: { level: AuditLevel }): number =>
  LEVEL_RANK[a.level] - LEVEL_RANK[b.level];
export const needsAttention = ({ level }: { level: string }): boolean =>
  level === 'yuksek' || level === 'orta';

export const AUDIT_AGENCIES = ['VDK', 'KURGAN', 'TF', 'GIB', 'IZAHA_DAVET'] as const;
export type AuditAgency = (typeof AUDIT_AGENCIES)[number];
export const AUDIT_AGENCY_LABELS: Readonly<Record<AuditAgency, string>> = {
  VDK: 'VDK',
  KURGAN: 'KURGAN',
  TF: 'Transfer fiyatlandırması',
  GIB: 'GİB',
  IZAHA_DAVET: 'İzaha davet',
};
export const agencyText = (agencies: readonly AuditAgency[]): string =>
  agencies.map((agency) => AUDIT_AGENCY_LABELS[agency]).join(', ');

export type AuditView = 'VDK' | 'GIB';
/**
 * Every agency belongs to exactly one view; one left out of both would show its findings only
 * under 'hepsi'.
 */
export const AUDIT_VIEW_AGENCIES: Readonly<Record<AuditView, readonly AuditAgency[]>> = {
  VDK: ['VDK', 'KURGAN', 'TF'],
  GIB: ['GIB', 'IZAHA_DAVET'],
};

export const AUDIT_FAMILIES: readonly string[] = AUDIT_FAMILY_ROWS.map(([family]) => family);
export const AUDIT_FAMILY_LABELS: Readonly<Record<string, string>> = Object.fromEntries(
  AUDIT_FAMILY_ROWS.map(([family, label]) => [family, label]),
);
/**
 * An unknown family shows its raw key instead of an empty label.
 */
export const familyLabel = (family: string): string => AUDIT_FAMILY_LABELS[family] ?? family;

/** The conditions of the compliant taxpayer's discount. */
export const COMPLIANCE_FAMILY = 'uyum_puani';

/**
 * One matching agency is enough, so a finding of KURGAN and GIB appears in both views. The
 * compliance family is kept out of the VDK view whatever its agencies are.
 */
export const isInView = (
  { family, agencies }: { family: string; agencies: readonly AuditAgency[] },
  view: AuditView | 'hepsi',
): boolean =>
  view === 'hepsi' ||
  (!(view === 'VDK' && family === COMPLIANCE_FAMILY) &&
    agencies.some((agency) => AUDIT_VIEW_AGENCIES[view].includes(agency)));

export const AUDIT_REPORT_TITLES = {
  hepsi: 'Denetim riski raporu',
  VDK: 'Denetim riski raporu (VDK bakışı)',
  GIB: 'Denetim riski raporu (GİB bakışı)',
  rehber: 'Denetim riski raporu (rehber ekiyle)',
} as const;

export const AUDIT_DISCLAIMER =
  'Bu değerlendirme resmî bir risk puanı veya incelemeye alınma olasılığı değildir. İdarenin seçim ölçütleri ve eşikleri yayımlanmaz; sonuçlar programın senaryolarından ve değiştirebileceğiniz dikkat eşiklerinden hesaplanır. Beyan veya yanıt vermeden önce mali müşavirinizle değerlendirin.';
