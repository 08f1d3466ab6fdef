/*
 * Compares a planned amount with two kinds of minimum: the general one, which depends on the
 * region, and that of strategic investments, which depends on their class. Both checks take their
 * thresholds from the resolved parameters and answer true, false or null, where null means that
 * something needed for the judgement is unknown. The first also returns its amounts as figures
 * with sources, the second only a text to show.
 */
import type { Decimal } from '../../../money/decimal.ts';
import { type Figure, figure, missing } from '../../../money/figure.ts';
import { src } from '../../../money/source-ref.ts';
import { formatTRY } from '../../../text/display.ts';
import { INCENTIVE_PARAMETER_CODES, STRATEGIC_MINIMUM_CODES } from '../../../vergi/tesvik/parameter-codes.ts';
import { MIN_INVESTMENT_UPPER_REGION_LAST, REGION_RANGE } from '../definitions.ts';
import {
  type IncentiveParameter,
  type IncentiveParameterSet,
  isUnverified,
  minimumInvestmentParameter,
  missingParameterNote,
  parameterSource,
  statusOf,
  UNVERIFIED_PARAMETER_NOTE,
} from '../parameters.ts';

export interface MinimumInvestmentCheck {
  required: Figure;
  entered: Figure;
  /** None when it can't be judged. */
  met: boolean | null;
  parameter: IncentiveParameter | null;
  /**
   * Says why no judgement was possible; none once the amounts could be compared.
   */
  note: string | null;
}

const NO_REGION =
  'Bölge belirlenemediği için asgari sabit yatırım tutarı denetlenemedi; il seçin veya bölgeyi girin.';

const NO_AMOUNT = 'Sabit yatırım tutarı girilmediği için asgari tutarla karşılaştırılamadı.';

/**
 * Settles the region, then the parameter, then the amount. If only the amount is missing, the
 * required figure is still returned, so the user can see the threshold.
 */
export function checkMinimumInvestment(
  investment: Decimal | null,
  region: number | null,
  parameters: IncentiveParameterSet,
): MinimumInvestmentCheck {
  const label = 'Girilen sabit yatırım tutarı';
  const entered = investment
    ? figure(investment, [src('girdi', 'yatirim-tutari', label, { amount: investment })], { unit: 'para' })
    : missing(NO_AMOUNT, [], ['Sabit yatırım tutarı'], 'para');
  // For the cases where the threshold itself is unknown; what the user entered is kept.
  const unknown = (note: string, name: string): MinimumInvestmentCheck => ({
    required: missing(note, [], [name], 'para'),
    entered,
    met: null,
    parameter: null,
    note,
  });
  const { first, last } = REGION_RANGE.value;
  if (region === null || region < first || region > last) return unknown(NO_REGION, 'Yatırım bölgesi');

  const parameter = minimumInvestmentParameter(region, parameters);
  // The code is worked out here only for the note, so that it names the entry that applies to this
  // region.
  if (!parameter) {
    const { minInvestmentUpperRegions, minInvestmentOtherRegions } = INCENTIVE_PARAMETER_CODES;
    const code =
      region <= MIN_INVESTMENT_UPPER_REGION_LAST.value
        ? minInvestmentUpperRegions
        : minInvestmentOtherRegions;
    return unknown(missingParameterNote(code, 'asgari yatırım tutarı denetimi'), code);
  }
  // An amount equal to the threshold meets it. Without an investment the comparison yields
  // undefined, which becomes null, while a real false is kept.
  return {
    required: figure(parameter.value, [parameterSource(parameter)], {
      unit: 'para',
      status: statusOf(parameter),
      note: isUnverified(parameter) ? UNVERIFIED_PARAMETER_NOTE : undefined,
    }),
    entered,
    met: investment?.greaterThanOrEqualTo(parameter.value) ?? null,
    parameter,
    note: investment ? null : NO_AMOUNT,
  };
}

export interface StrategicMinimum {
  met: boolean | null;
  text: string;
}

/** Strategic investments have a least amount of their own, which rises each January (decree 9903 art. 8/2 and 8/8). */
export function checkStrategicMinimum(
  investment: Decimal | null,
  /** None where nobody has said. */
  isHighTechnology: boolean | null,
  parameters: IncentiveParameterSet,
): StrategicMinimum {
  const { highTechnology, other, transformation } = STRATEGIC_MINIMUM_CODES;
  // An unknown class is measured by the general amount.
  const code = isHighTechnology ? highTechnology : other;
  const own = parameters.latest(code);
  // The method is handed to map unbound and also receives the index, so it must depend on neither
  // "this" nor a second argument.
  const [high, general, least] = [highTechnology, other, transformation].map(parameters.latest);
  // All three are required even though one decides, since the texts list them together.
  if (!own || !high || !general || !least)
    return { met: null, text: missingParameterNote(code, 'stratejik yatırımın asgari tutarı') };
  if (!investment) return { met: null, text: NO_AMOUNT };
  // The value in force on the evaluation date, whereas "own" may date from an earlier year.
  const current = parameters.find(code);
  const year = own.validFrom.slice(0, 4);
  const amounts = `yüksek teknolojide ${formatTRY(high.value)}, yeşil veya dijital dönüşümde ${formatTRY(least.value)}, diğerlerinde ${formatTRY(general.value)}`;
  const unknown = current
    ? ''
    : ` Tutarlar her ocakta artar; bu yılınki Parametreler defterinde yok (${code}).`;
  // Below the lowest of the three no class can fit, so this is a clear no. It holds with last
  // year's amounts too, since they only rise.
  if (investment.lessThan(least.value))
    return {
      met: false,
      text: `Yatırım tutarı stratejik yatırımın asgari tutarının altında (${year}: ${amounts}).${unknown}`,
    };
  // Between the lowest and its own amount a transformation investment could still qualify, so 150
  // million against 200 million stays open.
  if (investment.lessThan(own.value))
    return {
      met: null,
      text: `Yatırım tutarı yalnız asgari tutarı düşük olan stratejik yatırımlara yeter (${year}: ${amounts}).${unknown}`,
    };
  // Reaching an earlier year's amount doesn't prove that this year's higher one is reached, so
  // without a current value the answer stays null.
  return current
    ? { met: true, text: `Stratejik yatırımın asgari tutarı sağlanıyor (eşik ${formatTRY(own.value)}).` }
    : {
        met: null,
        text: `Stratejik yatırımın bu yılki asgari tutarı bilinmiyor; ${year} yılında ${amounts} idi.${unknown}`,
      };
}
