// Severance pay (1475 md. 14) and pay in place of notice (4857 md. 17), with the values of the day of leaving.
import { D, Decimal, toMoney, ZERO } from '../../money/decimal.ts';
import type { Figure } from '../../money/figure.ts';
import { SEVERANCE_CODES as CODES, PAYROLL_CODES, TARIFF_CODES } from '../../parametre/payroll-codes.ts';
import { ParameterReader } from '../../parametre/reader.ts';
import type { ParameterSet } from '../../parametre/versions.ts';
import { formatTRY as tl } from '../../text/display.ts';
import { yuzdeMetni as percent } from '../../vergi/hesap/texts.ts';
import {
  asEstimated,
  inputSource,
  missingMoney,
  missingParameterMessage,
  moneyFigure,
  readAll,
  totalOf,
} from '../calculation.ts';
import { plain, tariffFormula } from '../ucret/explain.ts';
import { readTariff, taxOnSpan } from '../ucret/tariff.ts';
import type { SeveranceResult } from './results.ts';
import {
  annualLeaveDays,
  completedMonths,
  MONTHS_IN_YEAR,
  noticeWeeks,
  type ServiceLength,
  serviceLengthBetween,
  serviceText,
} from './service-length.ts';

const DAYS_IN_YEAR = 365;
const DAYS_IN_WEEK = 7;

export interface SeveranceInput {
  /** The monthly gross with its regular benefits. */
  dressedGross: Decimal;
  hireDate: string;
  exitDate: string;
  contractNoticeWeeks: number | null;
  age?: number | null;
  /** The year's income-tax base so far, for the tax on notice pay. */
  cumulativeBase?: Decimal | null;
}

interface Work {
  input: SeveranceInput;
  service: ServiceLength;
  reader: ParameterReader;
  steps: string[];
  warnings: string[];
  /** An amount from the wage and these legal values. */
  money(value: Decimal, ...codes: string[]): Figure;
}

function severancePay({
  input,
  service,
  reader,
  steps,
  warnings,
  money,
}: Work): SeveranceResult['severance'] {
  const values = readAll(reader, input.exitDate, [
    CODES.ceiling,
    CODES.minimumYears,
    PAYROLL_CODES.stampRate,
  ]);
  if (!values) {
    const unknown = missingMoney(
      'Kıdem tazminatı hesaplanamadı: çıkış tarihinde geçerli parametreler defterde eksik.',
      reader.missingCodes(),
    );
    return {
      available: false,
      eligible: false,
      baseUsed: unknown,
      ceiling: unknown,
      gross: unknown,
      stamp: unknown,
      net: unknown,
    };
  }
  const [ceiling, minimumYears, stampRate] = values;
  const base = Decimal.min(input.dressedGross, ceiling);
  const eligible = minimumYears.times(MONTHS_IN_YEAR).lte(completedMonths(service));
  // One division, at the end: a repeating share of the year could tip a half kuruş the wrong way.
  const parts = completedMonths(service) * DAYS_IN_YEAR + service.days * MONTHS_IN_YEAR;
  const gross = eligible ? toMoney(base.times(parts).div(MONTHS_IN_YEAR * DAYS_IN_YEAR)) : ZERO;
  const stamp = toMoney(gross.times(stampRate));
  if (eligible)
    steps.push(
      `Kıdeme esas ücret = en küçük (${tl(input.dressedGross)} giydirilmiş brüt; ${tl(ceiling)} tavan) = ${tl(base)}.`,
      `Brüt kıdem tazminatı = ${tl(base)} × (${service.years} + ${service.months}/${MONTHS_IN_YEAR} + ${service.days}/${DAYS_IN_YEAR}) = ${tl(gross)}.`,
      `Net kıdem tazminatı = ${tl(gross)} − ${tl(stamp)} damga vergisi (${percent(stampRate)}) = ${tl(gross.minus(stamp))}; gelir vergisi ve prim kesilmez.`,
    );
  else warnings.push(`Hizmet süresi ${plain(minimumYears)} yılı doldurmadığı için kıdem tazminatı doğmaz.`);
  return {
    available: true,
    eligible,
    baseUsed: money(base, CODES.ceiling),
    ceiling: moneyFigure(ceiling, [reader.source(CODES.ceiling, input.exitDate)]),
    gross: money(gross, CODES.ceiling),
    stamp: money(stamp, PAYROLL_CODES.stampRate),
    net: money(gross.minus(stamp), CODES.ceiling, PAYROLL_CODES.stampRate),
  };
}

const FIRST_BRACKET_ASSUMED =
  'Kümülatif matrah girilmediği için ihbar tazminatının gelir vergisi ilk dilimden başlanarak tahmin edildi.';

function noticePay({ input, service, reader, steps, warnings, money }: Work): SeveranceResult['notice'] {
  const { dressedGross, exitDate, contractNoticeWeeks, cumulativeBase } = input;
  const weeks = noticeWeeks(reader, exitDate, service, contractNoticeWeeks);
  const values = readAll(reader, exitDate, [CODES.monthDays, PAYROLL_CODES.stampRate]);
  const { brackets, error } = readTariff(reader, exitDate, 'ucret');
  if (weeks === null || !values?.[0].gt(0) || !brackets) {
    const unknown = missingMoney(
      `İhbar tazminatı hesaplanamadı. ${error ?? 'Çıkış tarihinde geçerli parametreler defterde eksik.'}`,
      reader.missingCodes(),
    );
    return { available: false, weeks, gross: unknown, incomeTax: unknown, stamp: unknown, net: unknown };
  }
  const [monthDays, stampRate] = values;
  const gross = toMoney(dressedGross.times(D(weeks).times(DAYS_IN_WEEK)).div(monthDays));
  const before = cumulativeBase ?? ZERO;
  const tax = toMoney(taxOnSpan(before, before.plus(gross), brackets));
  const stamp = toMoney(gross.times(stampRate));
  const net = gross.minus(tax).minus(stamp);
  steps.push(
    `Brüt ihbar tazminatı = ${tl(dressedGross)} ÷ ${plain(monthDays)} × ${DAYS_IN_WEEK} × ${weeks} hafta = ${tl(gross)}; tavan uygulanmaz.`,
    `İhbar gelir vergisi = ${tariffFormula(before, before.plus(gross), brackets)} = ${tl(tax)}.`,
    `Net ihbar tazminatı = ${tl(gross)} − ${tl(tax)} − ${tl(stamp)} damga vergisi (${percent(stampRate)}) = ${tl(net)}.`,
  );
  if (contractNoticeWeeks && contractNoticeWeeks < weeks)
    warnings.push(
      `Sözleşmedeki ${contractNoticeWeeks} hafta kanuni süreden kısa olduğu için ${weeks} hafta uygulandı.`,
    );
  if (!cumulativeBase) warnings.push(FIRST_BRACKET_ASSUMED);
  const taxed = (value: Decimal) => {
    const amount = money(value, ...TARIFF_CODES.rates, ...TARIFF_CODES.wageLimits);
    return cumulativeBase ? amount : asEstimated(amount, FIRST_BRACKET_ASSUMED);
  };
  return {
    available: true,
    weeks,
    gross: money(gross, CODES.monthDays),
    incomeTax: taxed(tax),
    stamp: money(stamp, PAYROLL_CODES.stampRate),
    net: taxed(net),
  };
}

export function calculateSeverance(set: ParameterSet, input: SeveranceInput): SeveranceResult {
  const { hireDate, exitDate, dressedGross, age } = input;
  const reader = new ParameterReader(set);
  const service = serviceLengthBetween(hireDate, exitDate);
  const wage = inputSource('giydirilmis-brut', 'Giydirilmiş aylık brüt', dressedGross);
  const work: Work = {
    input,
    service,
    reader,
    steps: [`Hizmet süresi, çıkış günü dahil: ${serviceText(service)}.`],
    warnings: [],
    money: (value, ...codes) =>
      moneyFigure(value, [wage, ...codes.map((code) => reader.source(code, exitDate))]),
  };
  const [severance, notice] = [severancePay(work), noticePay(work)];
  const leaveDays = age ? annualLeaveDays(reader, exitDate, service, age) : null;
  if (leaveDays !== null)
    work.steps.push(`${service.years} yıl kıdem ve ${age} yaş için yıllık izin hakkı ${leaveDays} gündür.`);
  const both = (field: 'gross' | 'net') =>
    totalOf({ 'Kıdem tazminatı': severance[field], 'İhbar tazminatı': notice[field] });
  return {
    service,
    severance,
    notice,
    totals: { gross: both('gross'), net: both('net') },
    annualLeaveDays: leaveDays,
    exitDate,
    errors: service.totalDays ? [] : ['İşten çıkış tarihi işe giriş tarihinden önce olamaz.'],
    steps: work.steps,
    warnings: [
      ...reader.missing().map(missingParameterMessage),
      ...work.warnings,
      'Tazminatlara hak kazanılması sözleşmenin nasıl sona erdiğine bağlıdır; bu hesap yalnız tutarları verir.',
    ],
    ...reader.summary(),
  };
}
