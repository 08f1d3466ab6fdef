// What is typed of a planned investment, and what it says to the evaluation.
import type { TesvikReference } from '#shared/contracts/tesvik/uygunluk/eligibility.ts';
import type { InvestmentKind } from '#shared/tesvik/veri/investment-kinds.ts';
import type { TechnologyClass } from '#shared/tesvik/veri/technology-classes.ts';
import type { EligibilityInput } from '#shared/tesvik/yatirim/uygunluk/input.ts';
import { valueKey } from '#shared/text/folding.ts';
import {
  convertField,
  type FieldErrorMap,
  moneyTextToMinor,
  percentTextToFraction,
  requiredMoney,
  textOrNull,
} from '../kit/convert.ts';

/**
 * The keys define `EligibilityFlag`, so a new flag added here also becomes a form field, an empty
 * value and part of the evaluation input.
 */
const NO_FLAGS = {
  inIstanbul: false,
  industrialZone: false,
  ek5District: false,
  earthquakeZone: false,
  priorityTopicDeclared: false,
  localTopicDeclared: false,
  usedAssets: false,
  electricity: false,
  financeInsurance: false,
  buildOperateModel: false,
  preApplicationSpending: false,
};
export type EligibilityFlag = keyof typeof NO_FLAGS;

/**
 * Fields held exactly as typed; an empty string means nothing was written.
 */
const NO_TEXTS = {
  province: '',
  district: '',
  region: '',
  investment: '',
  naceCode: '',
  priorityClause: '',
  annualTaxableBase: '',
  discountRate: '',
};

export interface EligibilityValues
  extends Record<EligibilityFlag, boolean>,
    Record<keyof typeof NO_TEXTS, string> {
  investmentKind: InvestmentKind;
  declaredTechnology: TechnologyClass;
}

export const EMPTY_VALUES: EligibilityValues = {
  ...NO_FLAGS,
  ...NO_TEXTS,
  investmentKind: 'komple_yeni',
  declaredTechnology: 'diger',
};

export interface EligibilityReading {
  /**
   * Keyed by form field, so the messages can be placed beside the fields; empty when `input` is
   * present.
   */
  errors: FieldErrorMap;
  /** None while anything is wrong. */
  input: EligibilityInput | null;
}

/**
 * Reads all convertible fields before giving up, so that one run reports every message together.
 */
export function readEligibility(values: EligibilityValues): EligibilityReading {
  // These four are taken out because they leave in another form; what remains in `rest` is flags,
  // choices and plain texts.
  const { investment, annualTaxableBase, discountRate, region, ...rest } = values;
  const errors: FieldErrorMap = {};
  const investmentMinor = requiredMoney(errors, 'investment', investment, 'Sabit yatırım tutarını yazın.');
  const base = convertField(errors, 'annualTaxableBase', () => moneyTextToMinor(annualTaxableBase), null);
  const rate = convertField(errors, 'discountRate', () => percentTextToFraction(discountRate), null);
  // True when exactly one of the two is null. A rate that cannot be read also ends as null, so a
  // good base beside 'kırk' gets this message too. `??=` keeps a conversion message already on the
  // base.
  if ((base === null) !== (rate === null))
    errors.annualTaxableBase ??=
      'Bugünkü değer karşılaştırması için yıllık matrah ve iskonto oranı birlikte yazılmalıdır.';
  if (Object.keys(errors).length) return { errors, input: null };
  // Blank texts go through `textOrNull`. The region is tested before conversion because
  // `Number('')` is 0, which would pass for a region; '4' becomes 4.
  const input = {
    ...rest,
    province: textOrNull(rest.province),
    district: textOrNull(rest.district),
    naceCode: textOrNull(rest.naceCode),
    priorityClause: textOrNull(rest.priorityClause),
    region: region ? Number(region) : null,
    investmentMinor,
    annualTaxableBaseMinor: base,
    discountRate: rate,
  };
  return { errors, input };
}

/** While typing, the marked fields are read again; no other field is marked before the next run. */
export function refreshErrors(shown: FieldErrorMap, values: EligibilityValues): FieldErrorMap {
  const fields = Object.keys(shown);
  if (!fields.length) return shown;
  const { errors } = readEligibility(values);
  // Returning the same object tells the caller that nothing changed.
  if (fields.every((field) => errors[field] === shown[field])) return shown;
  return Object.fromEntries(
    fields.flatMap((field) => {
      // A field that now reads well is dropped; one that fails differently gets its new message.
      const message = errors[field];
      return message ? [[field, message] as const] : [];
    }),
  );
}

export interface PlaceSummary {
  /**
   * Null when the province is unknown and no region was chosen.
   */
  region: number | null;
  provinceRecognized: boolean;
  /** None while there is no province or district to look up. */
  ek5Match: boolean | null;
  earthquake: boolean;
  /**
   * Taken from the reference for any place, so it has meaning only together with `earthquake`.
   */
  earthquakeExpired: boolean;
}

/** What the decision's lists say of the place, as it is typed. */
export function placeSummary(
  { province, district, region }: Pick<EligibilityValues, 'province' | 'district' | 'region'>,
  { provinces, earthquake }: Pick<TesvikReference, 'provinces' | 'earthquake'>,
): PlaceSummary {
  // Both sides are folded by `valueKey`, so 'HATAY' finds 'Hatay'.
  const known = provinces.find(({ name }) => valueKey(name) === valueKey(province));
  const typed = region ? Number(region) : null;
  // The table comes first: 'istanbul' with '4' gives region 1, while 'Atlantis' with '4' gives 4.
  // The district is searched only in the list of the recognised province.
  return {
    region: known?.region ?? typed,
    provinceRecognized: known !== undefined,
    ek5Match:
      known && district.trim()
        ? known.ek5Districts.some((name) => valueKey(name) === valueKey(district))
        : null,
    earthquake: known?.earthquake ?? false,
    earthquakeExpired: earthquake.expired,
  };
}
