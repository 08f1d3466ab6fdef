// The Treasury's share of the employer's premium for R&D staff (support 05746).
import { z } from 'zod';
import {
  type Computed,
  missingMoney,
  missingParameterMessage,
  moneyFigure,
  periodDate,
  readAll,
  summarySchema,
  texts,
} from '../../bordro/calculation.ts';
import type { PayrollResult } from '../../bordro/ucret/results.ts';
import { propagate } from '../../money/combine.ts';
import { type Decimal, toMoney, ZERO } from '../../money/decimal.ts';
import { type Figure, figure } from '../../money/figure.ts';
import { PAYROLL_CODES } from '../../parametre/payroll-codes.ts';
import type { ParameterReader } from '../../parametre/reader.ts';
import { formatDateTR } from '../../text/dates.ts';
import { formatTRY as tl } from '../../text/display.ts';
import { yuzdeMetni as percent } from '../../vergi/hesap/texts.ts';
import { figureDtoSchema } from '../../wire/figure-dto.ts';
import { ARGE_CODES } from './parameters.ts';

/** What must be so for the support; none while nobody has answered. */
export const PREMIUM_CONDITION_LABELS = {
  noPremiumDebt: 'Vadesi geçmiş prim borcu yok',
  documentOnTime: 'Prim belgeleri süresinde verildi',
  premiumPaid: 'Primler süresinde ödendi',
  actuallyWorking: 'Personel fiilen çalışıyor',
} as const;
type Condition = keyof typeof PREMIUM_CONDITION_LABELS;
/**
 * Object.keys returns plain strings. This guard narrows them to the known keys without a cast, and
 * hasOwn keeps inherited names such as toString out.
 */
const isCondition = (key: string): key is Condition => Object.hasOwn(PREMIUM_CONDITION_LABELS, key);
/**
 * Follows the order in which the labels are written, which is also the order in which conditions
 * are named in messages.
 */
const CONDITIONS = Object.keys(PREMIUM_CONDITION_LABELS).filter(isCondition);

/**
 * Null means that nobody has answered. It must stay apart from false, because false refuses the
 * support while null merely makes the amount an estimate.
 */
export interface PremiumConditions extends Record<Condition, boolean | null> {
  /** The workplace takes the general discount (05510) first. */
  generalDiscountApplies: boolean | null;
  /** A working pensioner, for whom there is no general discount. */
  sgdp: boolean;
}

export const ELIGIBILITIES = ['uygun', 'uygun-degil', 'bilgi-eksik'] as const;

export const premiumSupportSchema = summarySchema.extend({
  eligibility: z.enum(ELIGIBILITIES),
  support: figureDtoSchema,
  /** In which order the general discount and the support are taken. */
  order: z.string(),
  /** Until when the law grants the support. */
  validity: z.string(),
  steps: texts,
  notes: texts,
});
export type PremiumSupport = Computed<z.output<typeof premiumSupportSchema>>;

const ORDER =
  '05510 genel indirimi önce uygulanır; 05746 desteği, indirimden sonra kalan işveren hissesi üzerinden hesaplanır. İşsizlik sigortası primi desteğe girmez.';
const PENSIONERS_ORDER =
  'Emekli çalışana 05510 genel indirimi uygulanmaz; 05746 desteği, sosyal güvenlik destek priminin işveren hissesi üzerinden hesaplanır.';

function validityOf(reader: ParameterReader, date: string): string {
  const { premiumShare: code } = ARGE_CODES;
  // Takes the end date of the last version from this date onwards, so a version added to the
  // register later moves the date without a change here. No version, or one without an end, leads
  // to the second sentence.
  const until = reader.versionsBetween(code, date, '9999-12-31').at(-1)?.validTo;
  return until
    ? `Destek ${formatDateTR(until)} tarihine kadar uygulanır.`
    : 'Desteğin bitiş tarihi defterde yok.';
}

/** A part of a wage bears its share of the whole wage's premium base. */
export function premiumBaseOf(
  part: Decimal,
  { pek, grossTotal }: Pick<PayrollResult, 'pek' | 'grossTotal'>,
): Decimal {
  const total = grossTotal.value;
  // Missing or zero totals give zero and avoid a division by zero. Multiplying first keeps a
  // quotient such as 1/3 from being rounded too early. With a base of 297.270 for a wage of
  // 600.000, a part of 300.000 bears 148.635.
  return !pek.value || !total || total.isZero() ? ZERO : toMoney(pek.value.times(part).div(total));
}

interface Asked extends PremiumConditions {
  period: string;
  manufacturing: boolean;
}

/** `month` is the whole wage's payroll. */
export function premiumSupport(
  reader: ParameterReader,
  input: Asked,
  covered: Figure,
  month: PayrollResult | null,
  excluded?: string,
): PremiumSupport {
  const { period, manufacturing, sgdp } = input;
  // A pensioner has no general discount whatever was answered, so an open answer to that question
  // raises no note for him.
  const generalDiscountApplies = sgdp ? false : input.generalDiscountApplies;
  const open = CONDITIONS.filter((key) => input[key] === null);
  const failed = CONDITIONS.filter((key) => input[key] === false);
  const named = (keys: readonly Condition[]) => keys.map((key) => PREMIUM_CONDITION_LABELS[key]).join(', ');
  const common = {
    order: sgdp ? PENSIONERS_ORDER : ORDER,
    validity: validityOf(reader, periodDate(period)),
    steps: [],
    notes: [],
  };
  // A reason handed in by the caller comes before failed conditions, so the message names just
  // that reason.
  const refused = excluded ?? (failed.length ? `Sağlanmayan koşul: ${named(failed)}.` : null);
  // A refusal is a known zero. Returning here, before rates and payroll are consulted, keeps it
  // from turning into a missing amount when one of those is absent.
  if (refused)
    return {
      ...common,
      eligibility: 'uygun-degil',
      support: moneyFigure(ZERO, [], refused),
      notes: [refused],
      ...reader.summary(),
    };
  // The order matters: the first entry also becomes the note of the support figure below.
  const unanswered = [
    ...(open.length
      ? [`Yanıtlanmayan koşul: ${named(open)}. Tutar, koşullar sağlanırsa alınacak destektir.`]
      : []),
    ...(generalDiscountApplies === null
      ? ['05510 genel indiriminin uygulanıp uygulanmadığı yanıtlanmadı; uygulandığı varsayıldı.']
      : []),
    ...(sgdp
      ? [
          'Kanun emekli çalışanı ayrıca anmıyor; desteğin sosyal güvenlik destek primine uygulandığını SGK’dan teyit edin.',
        ]
      : []),
  ];
  // The pensioner's note counts too, so his eligibility stays open even when all conditions are
  // answered.
  const eligibility = unanswered.length ? 'bilgi-eksik' : 'uygun';
  // Keeps the answers still open next to the reason why no amount could be worked out. The
  // reader's summary is taken when this is called, after the rates were read.
  const lacking = (note: string, names?: readonly string[]) => ({
    ...common,
    eligibility: 'bilgi-eksik' as const,
    support: missingMoney(note, names),
    notes: [note, ...unanswered],
    ...reader.summary(),
  });

  const asOf = periodDate(period);
  const discounted = generalDiscountApplies !== false;
  // The tuple keeps its order through readAll, and the destructuring below relies on it:
  // employer's rate, share met, discount points.
  const codes = [
    sgdp ? PAYROLL_CODES.sgdpEmployerRate : PAYROLL_CODES.sgkEmployerRate,
    ARGE_CODES.premiumShare,
    manufacturing ? PAYROLL_CODES.treasuryManufacturing : PAYROLL_CODES.treasuryGeneral,
  ] as const;
  const values = readAll(reader, asOf, codes);
  if (!values) return lacking(reader.missing().map(missingParameterMessage).join(' '), reader.missingCodes());
  const [employer, share, points] = values;
  // The support needs the premium base of the whole wage, so a failed payroll passes on its own
  // errors as the reason.
  if (!month?.ok || !month.pek.value || !month.grossTotal.value)
    return lacking(month?.errors.join(' ') ?? '', reader.missingCodes());
  if (!covered.value) return lacking(covered.note ?? '', covered.missing);

  const base = premiumBaseOf(covered.value, month);
  // The discount points come off before the share is applied. A remaining rate of 19,75 % × 50 %
  // gives 9,875 %, or 11.850 on a base of 120.000. Applying the share first would take too much
  // off.
  const rate = (discounted ? employer.minus(points) : employer).times(share);
  const support = toMoney(base.times(rate));
  const resting = propagate([covered, month.pek], true);
  // The status is spread last so that it can lower a certain result to an estimate while questions
  // are open. A status that is already weaker, such as partial, is left as it is.
  return {
    ...common,
    eligibility,
    support: figure(support, [...covered.sources, ...codes.map((code) => reader.source(code, asOf))], {
      unit: 'para',
      note: unanswered[0] ?? covered.note,
      ...resting,
      ...(resting.status === 'kesin' && unanswered.length && { status: 'tahmini' }),
    }),
    steps: [
      `Kapsanan ücretin prime esas kazançtaki payı ${tl(base)}.`,
      `Destek = ${tl(base)} × ${percent(rate)} (${discounted ? '05510 indiriminden sonra kalan ' : ''}işveren hissesinin karşılanan payı) = ${tl(support)}.`,
    ],
    notes: unanswered,
    ...reader.summary(),
  };
}
