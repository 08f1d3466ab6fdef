/*
 * Gives the startup and export calculators one way to read legal parameters and to turn them into
 * figures. A short name leads to a ledger code, the code and a day to a reading, and `legalFigure`
 * carries the sources and the approval state of such readings into the result. The date helpers
 * return null for an invalid day, so callers must provide for that.
 */
import { addDays, daysBetween, isValidIsoDate } from '../../dates/iso-date.ts';
import { addMonthsClamped } from '../../dates/months.ts';
import type { DecimalInput } from '../../money/decimal.ts';
import { type Figure, type FigureUnit, figure } from '../../money/figure.ts';
import type { SourceRef } from '../../money/source-ref.ts';
import type { ParameterSet } from '../../parametre/versions.ts';
import { type ParameterReading, readLabeledParam, UNVERIFIED_NOTE } from '../arge/parameters.ts';
import { CERTIFICATE_NEAR_END_DAYS } from '../yatirim/deadline.ts';

export {
  missingParameterNote as girisMissingParamNote,
  paramUsage as girisParamUsage,
  readLabeledParam,
} from '../arge/parameters.ts';

/** The codes under which the ledger keeps what the startup and export calculators read. */
export const GIRIS_PARAMETERS = {
  badgeMonths: 'GIRISIM_ROZET_GECERLILIK_AY',
  noticeDays: 'GIRISIM_ROZET_BILDIRIM_GUN',
  ownershipPoints: 'GIRISIM_ROZET_ORTAKLIK_ESIGI',
  profitShare: 'GIRISIM_YATIRIMCI_KAZANC_SINIRI',
  equityShare: 'GIRISIM_YATIRIMCI_OZSERMAYE_SINIRI',
  yearlyCap: 'GIRISIM_YATIRIMCI_YILLIK_TAVAN',
  wageMultiple: 'GIRISIM_PAY_ISTISNA_KATI',
  repayment: 'GIRISIM_PAY_GERI_ALMA',
  vcThreshold: 'GIRISIM_YUKUMLULUK_ESIGI',
  vcRate: 'GIRISIM_YUKUMLULUK_ORANI',
  vcCap: 'GIRISIM_YUKUMLULUK_TAVANI',
  vcCorrection: 'GIRISIM_YAPTIRIM_ORANI',
  ipExemption: 'KV_SINAI_MULKIYET_ISTISNASI',
  serviceExport: 'KV_HIZMET_IHRACATI_INDIRIMI',
} as const;

/**
 * Keyed by ledger code, not by the short name. The key type is any string, so the compiler won't
 * notice when a new parameter has no label here.
 */
const LABELS: Readonly<Record<string, string>> = {
  [GIRIS_PARAMETERS.badgeMonths]: 'Rozetin geçerlilik süresi (ay)',
  [GIRIS_PARAMETERS.noticeDays]: 'Değişikliği bildirme süresi (gün)',
  [GIRIS_PARAMETERS.ownershipPoints]: 'Bildirilecek ortaklık değişikliği (yüzde puan)',
  [GIRIS_PARAMETERS.profitShare]: 'İndirimin kazanca oranı üst sınırı',
  [GIRIS_PARAMETERS.equityShare]: 'İndirimin öz sermayeye oranı üst sınırı',
  [GIRIS_PARAMETERS.yearlyCap]: 'İndirimin yıllık üst sınırı',
  [GIRIS_PARAMETERS.wageMultiple]: 'Pay istisnası — yıllık brüt ücretin katı',
  [GIRIS_PARAMETERS.repayment]: 'Erken satışta geri alınan vergi payları',
  [GIRIS_PARAMETERS.vcThreshold]: 'Yükümlülüğün başladığı tutar',
  [GIRIS_PARAMETERS.vcRate]: 'Yükümlülük oranı',
  [GIRIS_PARAMETERS.vcCap]: 'Yükümlülüğün yıllık üst sınırı',
  [GIRIS_PARAMETERS.vcCorrection]: 'Yatırım yapılmadığında kaybedilen pay',
  [GIRIS_PARAMETERS.ipExemption]: 'Patentli buluş kazancı istisnası oranı',
  [GIRIS_PARAMETERS.serviceExport]: 'Hizmet ihracatı indirimi oranı',
};

/**
 * The date selects the law that applies, so callers pass the day of the event or the end of the
 * year concerned, not the current day. Restricting `name` to the table makes a mistyped one fail
 * to compile.
 */
export const readGirisParam = (
  set: ParameterSet,
  name: keyof typeof GIRIS_PARAMETERS,
  date: string,
): ParameterReading => readLabeledParam(set, GIRIS_PARAMETERS[name], date, LABELS);

/** A value that rests on legal values: an estimate while one of them is unapproved. */
export function legalFigure(
  value: DecimalInput,
  readings: readonly ParameterReading[],
  {
    unit = 'para',
    sources = [],
    note,
  }: { unit?: FigureUnit; sources?: readonly SourceRef[]; note?: string } = {},
): Figure {
  // One unapproved reading makes the whole figure an estimate, however many others are approved.
  // With no readings at all the figure is certain.
  const unverified = readings.some((reading) => reading.unverified);
  return figure(value, [...sources, ...readings.map(({ source }) => source)], {
    unit,
    status: unverified ? 'tahmini' : 'kesin',
    note: [unverified && UNVERIFIED_NOTE, note].filter(Boolean).join(' '),
  });
}

/** Within so many days an end is near. */
export const GIRIS_YAKLASAN_GUN = CERTIFICATE_NEAR_END_DAYS.value;

export const girisDayDiff = daysBetween;

/**
 * The date is checked first, so that unfinished input ends as null and never reaches the
 * calculation.
 */
export const girisAddDays = (date: string, days: number): string | null =>
  isValidIsoDate(date) ? addDays(date, days) : null;

/** Keeps the day of the month, unless the month that it reaches is too short. */
export const girisAddMonths = (date: string, months: number): string | null =>
  isValidIsoDate(date) ? addMonthsClamped(date, months) : null;
