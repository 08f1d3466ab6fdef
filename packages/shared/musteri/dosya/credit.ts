/*
 * Turns a customer's card into three figures: the company's age, how full its KKB limit is, and a
 * forecast for a cheque limit. Each function starts from the card and answers with a missing
 * figure, naming the inputs it needs, when it can't compute. The forecast doesn't build on the
 * other two figures; it works out age and utilization again from the raw fields, because it has to
 * test its thresholds even on an incomplete card. Card amounts are in minor units and are
 * converted when a figure is built.
 */
import { combineRatio } from '../../money/combine.ts';
import { D, type Decimal, ZERO } from '../../money/decimal.ts';
import { defined } from '../../money/defined.ts';
import { estimated, type Figure, figure, missing } from '../../money/figure.ts';
import { fromMinor } from '../../money/minor.ts';
import { src } from '../../money/source-ref.ts';
import { usedValueText } from '../../parametre/uses.ts';

const RULE_OF_THUMB = 'Programın kendi pratik kuralı; yasal ya da bankacılık ölçütü değildir.';
const rule = <const Value>(value: Value) => defined(value, RULE_OF_THUMB, '2026-01-01');

export const CHEQUE_LIMIT_MIN_SCORE = rule(500);
export const CHEQUE_LIMIT_MAX_KKB_UTILIZATION_PERCENT = rule(90);
/**
 * The first step whose bound isn't exceeded applies, so the bounds must rise and the open-ended
 * null must stay last. Age 1 gives 0, age 4 gives 50, age 5 gives 75 and age 10 gives 100.
 */
export const CHEQUE_LIMIT_AGE_STEPS = rule([
  { maxAgeYears: 1, percent: 0 },
  { maxAgeYears: 4, percent: 50 },
  { maxAgeYears: 9, percent: 75 },
  { maxAgeYears: null, percent: 100 },
]);
export const CHEQUE_LIMIT_SCORE_SCALE = rule(1000);
export const CHEQUE_LIMIT_RISK_RATE = rule('0.1');
export const CHEQUE_LIMIT_RULE_SOURCE =
  'Bu öngörü programın kendi pratik kuralına dayanır; yasal bir ölçüt ya da kredi kararı değildir.';
export const HIGHEST_CHEQUE_SCORE = 1000;

export interface CreditCard {
  id: string;
  title: string;
  establishedYear: number | null;
  chequeScore: number | null;
  kkbLimitMinor: number | null;
  kkbRiskMinor: number | null;
}

/**
 * A Decimal is an object and therefore truthy even at zero, so an amount of 0 is still recorded
 * with the source; only an omitted one is left out.
 */
const cardSource = ({ id, title }: CreditCard, what: string, amount?: Decimal) =>
  src('girdi', id, `${title} · ${what}`, { table: 'customers', ...(amount && { amount }) });

export function companyAgeFigure(card: CreditCard, currentYear: number): Figure {
  const year = card.establishedYear;
  if (year === null)
    return missing('Kuruluş yılı girilmediği için firma yaşı hesaplanamadı.', [], ['Kuruluş yılı'], 'adet');
  // A founding year later than the current one gives age 0, not a negative age.
  return figure(Math.max(0, currentYear - year), [cardSource(card, `kuruluş yılı ${year}`)], {
    unit: 'adet',
    note: `Kuruluş yılı ${year}; yaş ${currentYear} yılına göre hesaplandı.`,
  });
}

export function kkbUtilizationFigure(card: CreditCard): Figure {
  const { kkbLimitMinor: limit, kkbRiskMinor: risk } = card;
  if (limit === null || risk === null)
    return missing(
      'KKB toplam limit ve risk girilmediği için doluluk hesaplanamadı.',
      [],
      ['KKB toplam limit', 'KKB toplam risk'],
      'yuzde',
    );
  const amount = (minor: number, what: string) =>
    figure(fromMinor(minor), [cardSource(card, what, fromMinor(minor))], { unit: 'para' });
  return combineRatio(
    amount(risk, 'KKB toplam risk'),
    amount(limit, 'KKB toplam limit'),
    'yuzde',
    'KKB doluluğu',
  );
}

/**
 * A score that isn't a whole number from 1 to 1000 counts as not entered. A stored 0 thus leads to
 * a missing forecast and not to the refusal for scores below 500.
 */
const knownScore = (score: number | null) =>
  score !== null && Number.isInteger(score) && score >= 1 && score <= HIGHEST_CHEQUE_SCORE ? score : null;

/** What rules a limit out goes before what is missing. */
export function chequeLimitForecastFigure(card: CreditCard, currentYear: number): Figure {
  const { kkbLimitMinor: limit, kkbRiskMinor: risk, establishedYear } = card;
  const sources = [
    cardSource(card, 'çek skoru, KKB ve kuruluş yılı'),
    src('parametre', 'musteri.cekli-limit-kurali', 'Çekli limit öngörüsü kuralı', { table: 'definitions' }),
  ];
  const forecast = (value: Decimal, note: string) =>
    estimated(value, sources, `${note} ${CHEQUE_LIMIT_RULE_SOURCE}`, 'para');
  const score = knownScore(card.chequeScore);
  const [lowest, fullest] = [CHEQUE_LIMIT_MIN_SCORE.value, CHEQUE_LIMIT_MAX_KKB_UTILIZATION_PERCENT.value];

  // A card with a score of 400 and nothing else filled in ends here with zero.
  if (score !== null && score < lowest)
    return forecast(
      ZERO,
      `Çek skoru ${score}, ${lowest} eşiğinin altında olduğu için çekli limit öngörülmez.`,
    );
  // Multiplying both sides avoids a division by a zero limit. A risk of 90 on a limit of 100
  // compares 9000 with 9000, so exactly 90 percent already rules the limit out. Any risk on a zero
  // limit does too, while the check for risk above 0 keeps a card with zero risk and zero limit
  // from being refused.
  if (limit !== null && risk !== null && risk > 0 && D(risk).times(100).gte(D(limit).times(fullest)))
    return forecast(ZERO, `KKB doluluğu yüzde ${fullest} ve üzerinde olduğu için çekli limit öngörülmez.`);
  if (establishedYear === null)
    return missing(
      'Kuruluş yılı girilmediği için firma yaşı bilinmiyor; çekli limit öngörüsü hesaplanamadı.',
      sources,
      ['Kuruluş yılı'],
      'para',
    );

  const age = Math.max(0, currentYear - establishedYear);
  // For the open-ended step the bound falls back to the age itself, so the comparison holds for
  // whatever age is left.
  const percent =
    CHEQUE_LIMIT_AGE_STEPS.value.find(({ maxAgeYears }) => age <= (maxAgeYears ?? age))?.percent ?? 0;
  // Stands before the check for missing inputs: a company of age 0 or 1 gets zero whether or not
  // its KKB amounts and score are known.
  if (!percent)
    return forecast(
      ZERO,
      `Firma yaşı ${age} yıl olduğu için yaş katsayısı sıfırdır; çekli limit öngörülmez.`,
    );
  // The limit isn't part of the formula below, but without it the utilization check above was
  // skipped, so no forecast may be given.
  if (risk === null || limit === null || score === null) {
    const inputs = { 'KKB toplam risk': risk, 'KKB toplam limit': limit, 'Çek skoru': score };
    const names = Object.entries(inputs).flatMap(([name, value]) => (value === null ? name : []));
    return missing(
      `${names.join(', ')} girilmediği için çekli limit öngörüsü hesaplanamadı.`,
      sources,
      names,
      'para',
    );
  }

  const [scale, rate] = [CHEQUE_LIMIT_SCORE_SCALE.value, CHEQUE_LIMIT_RISK_RATE.value];
  // Dividing by scale × 100 takes out both the score's scale and the percent. A risk of 1,000,000
  // minor with score 800, 75 percent and rate 0.1 gives 6,000,000,000 ÷ 100,000 = 60,000 minor.
  // Rounding down keeps the result a whole number of minor units.
  const minor = D(risk)
    .times(score)
    .times(percent)
    .times(rate)
    .dividedBy(scale * 100)
    .floor();
  return forecast(
    fromMinor(minor),
    `KKB risk × çek skoru ÷ ${scale} × yaş katsayısı (yüzde ${percent}) × ${usedValueText(rate)} olarak hesaplandı.`,
  );
}

export const creditFigures = (card: CreditCard, currentYear: number) => ({
  companyAge: companyAgeFigure(card, currentYear),
  kkbUtilization: kkbUtilizationFigure(card),
  chequeLimitForecast: chequeLimitForecastFigure(card, currentYear),
});
