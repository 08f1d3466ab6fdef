import type { Decimal } from '../../money/decimal.ts';
import { type Figure, figure, missing } from '../../money/figure.ts';
import { type SourceRef, src } from '../../money/source-ref.ts';
import { type AskedParameter, askedOf, isUnverified } from '../../parametre/uses.ts';
import {
  type ParameterSet,
  type ParameterVersion,
  parameterDecimal,
  parameterSource,
  resolveParameter,
} from '../../parametre/versions.ts';
import { formatDateTR } from '../../text/dates.ts';

/** The codes under which the ledger keeps what the deduction reads. */
export const ARGE_IND_PARAMETERS = {
  deduction: 'ARGE_INDIRIM_ORANI',
  increase: 'ARGE_ARTIS_INDIRIM_ORANI',
  indicatorRise: 'ARGE_GOSTERGE_ARTIS_ESIGI',
  revaluation: 'YENIDEN_DEGERLEME_ORANI',
  provisionalRevaluation: 'YENIDEN_DEGERLEME_ORANI_GECICI',
} as const;

/** Among these a centre finds its least number of staff. */
export const ARGE_IND_STAFF_PARAMETERS = {
  ARGE_MERKEZI_ASGARI_PERSONEL: 'Ar-Ge merkezinde en az personel',
  ARGE_MERKEZI_ASGARI_PERSONEL_TASIT: 'Ar-Ge merkezinde en az personel (bazı taşıt sektörleri)',
  TASARIM_MERKEZI_ASGARI_PERSONEL: 'Tasarım merkezinde en az personel',
} as const;

export const ARGE_IND_PARAMETER_LABELS: Readonly<Record<string, string>> = {
  [ARGE_IND_PARAMETERS.deduction]: 'İndirim oranı',
  [ARGE_IND_PARAMETERS.increase]: 'Harcama artışında ilave indirim oranı',
  [ARGE_IND_PARAMETERS.indicatorRise]: 'Göstergede aranan en az artış oranı',
  [ARGE_IND_PARAMETERS.revaluation]: 'Yeniden değerleme oranı',
  [ARGE_IND_PARAMETERS.provisionalRevaluation]: 'Geçici vergi dönemi yeniden değerleme oranı',
  ...ARGE_IND_STAFF_PARAMETERS,
};

export interface ParameterReading {
  code: string;
  label: string;
  param: ParameterVersion | null;
  /** None without a version, and for one that holds no number. */
  value: Decimal | null;
  text: string | null;
  unverified: boolean;
  source: SourceRef;
}

export const readArgeIndParam = (set: ParameterSet, code: string, date: string): ParameterReading =>
  readLabeledParam(set, code, date, ARGE_IND_PARAMETER_LABELS);

/** Asks the ledger; `labels` are the names under which a domain knows its codes. */
export function readLabeledParam(
  set: ParameterSet,
  code: string,
  date: string,
  labels: Readonly<Record<string, string>>,
): ParameterReading {
  const param = resolveParameter(set, code, date);
  const label = labels[code] ?? code;
  return {
    code,
    label,
    param,
    value: parameterDecimal(param),
    text: param?.value.trim() ?? null,
    unverified: param !== null && isUnverified(param),
    source: param
      ? parameterSource(param, `${label} (${param.value}; yürürlük ${formatDateTR(param.validFrom)})`)
      : src(
          'parametre',
          code,
          `${label} (parametre defterinde ${formatDateTR(date)} tarihinde geçerli sürüm yok)`,
        ),
  };
}

export const PARAMETER_USE_LABELS: Readonly<Record<AskedParameter['status'], string>> = {
  onayli: 'Onaylı',
  dogrulanmali: 'Doğrulanmalı',
  yok: 'Defterde yok',
};

/** What a view tells of the legal values that it asked for: each version once, for a year may rest on two. */
export function paramUsage(readings: readonly ParameterReading[]) {
  const versions = new Map(readings.map((one) => [`${one.code} ${one.param?.validFrom}`, one]));
  return [...versions.values()].map(({ code, label, param }) => ({ ...askedOf(code, param), label }));
}

export const missingParameterNote = ({ label, code, param }: ParameterReading, date: string): string =>
  param
    ? `${label} sayı olarak okunamadı: ${code} değerini Parametreler ekranında düzeltin.`
    : `${label} parametre defterinde ${formatDateTR(date)} için yok: ${code} değerini Parametreler ekranında girin.`;

export function rateFigure(reading: ParameterReading, date: string, label: string): Figure {
  const { value, source, code, param } = reading;
  if (!value) return missing(missingParameterNote(reading, date), [source], [code], 'oran');
  return figure(value, [source], { unit: 'oran', note: `${label}: ${param?.basis ?? ''}`.trim() });
}

/** Stands on every amount that rests on a legal value nobody has approved. */
export const UNVERIFIED_NOTE =
  'Doğrulanmamış yasal parametreyle hesaplandı; parametre onaylanana kadar sonuç kesin sayılmaz.';
