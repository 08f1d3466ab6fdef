// What a user says of a planned investment.
import { z } from 'zod';
import { minorSchema, nullableMinor, optionalRate } from '../../../contracts/amounts.ts';
import { optionalText, orNone } from '../../../contracts/fields.ts';
import { issueAt } from '../../../contracts/rules/issue-at.ts';
import { fieldErrors } from '../../../errors/field-issues.ts';
import { refusal } from '../../../errors/zv-error.ts';
import { D, type Decimal } from '../../../money/decimal.ts';
import { bigIntToMinor, fromMinor, minorToLira } from '../../../money/minor.ts';
import { type ReportParams, textParam } from '../../../rapor/params.ts';
import { parseMoneyInput } from '../../../text/money-input.ts';
import { percentOrNone } from '../../../text/percent.ts';
import { INVESTMENT_KIND_LABELS, type InvestmentKind } from '../../veri/investment-kinds.ts';
import { TESVIK_TECHNOLOGY_LABELS, type TechnologyClass } from '../../veri/technology-classes.ts';
import { REGION_RANGE } from '../definitions.ts';

/**
 * An answer left out counts as no.
 */
const flag = z.boolean().default(false);
/**
 * Object.keys returns plain strings, while z.enum needs a tuple type that can't be empty. The cast
 * satisfies the type; at run time the array still holds all keys, so a new label is accepted
 * without a change here.
 */
const keysOf = <Key extends string>(labels: Readonly<Record<Key, string>>) => Object.keys(labels) as [Key];

/**
 * The limits come from REGION_RANGE, but the messages write out 1 and 6, so both have to change
 * together.
 */
export const regionSchema = orNone(
  z
    .int('Bölgeyi seçin.')
    .min(REGION_RANGE.value.first, 'Bölge 1 ile 6 arasında olmalıdır.')
    .max(REGION_RANGE.value.last, 'Bölge 1 ile 6 arasında olmalıdır.'),
);

export const eligibilityInputSchema = z
  .object({
    province: optionalText(60),
    district: optionalText(60),
    /** Counts only without a province, as does the next one. */
    region: regionSchema,
    inIstanbul: flag,
    industrialZone: flag,
    ek5District: flag,
    earthquakeZone: flag,
    investmentKind: z.enum(keysOf<InvestmentKind>(INVESTMENT_KIND_LABELS)).default('komple_yeni'),
    investmentMinor: minorSchema,
    naceCode: optionalText(12),
    priorityClause: optionalText(4),
    declaredTechnology: z.enum(keysOf<TechnologyClass>(TESVIK_TECHNOLOGY_LABELS)).default('diger'),
    /** The topic is on the list of priority or strategic topics, or on the province's own. */
    priorityTopicDeclared: flag,
    localTopicDeclared: flag,
    usedAssets: flag,
    electricity: flag,
    financeInsurance: flag,
    buildOperateModel: flag,
    preApplicationSpending: flag,
    annualTaxableBaseMinor: nullableMinor,
    discountRate: optionalRate,
  })
  .superRefine(({ annualTaxableBaseMinor, discountRate }, issues) => {
    // True when exactly one of the two is null. Both missing or both given passes, and a zero
    // counts as given. The issue is put on the taxable base even when the rate is the one left
    // out.
    if ((annualTaxableBaseMinor === null) !== (discountRate === null))
      issueAt(
        issues,
        ['annualTaxableBaseMinor'],
        'Bugünkü değer karşılaştırması için yıllık matrah ve iskonto oranı birlikte yazılmalıdır.',
      );
  });
export type EligibilityInput = z.output<typeof eligibilityInputSchema>;

/** The same in lira, as the evaluation takes it. */
export interface EligibilityEngineInput
  extends Omit<EligibilityInput, 'region' | 'investmentMinor' | 'annualTaxableBaseMinor' | 'discountRate'> {
  /**
   * Only the user's choice; a province found in the table overrides it in regionOf.
   */
  manualRegion: number | null;
  /** None while a plan has no amount. */
  investment: Decimal | null;
  annualTaxableBase: Decimal | null;
  discountRate: Decimal | null;
}

/**
 * Takes the four fields that change form out of the rest, so no amount in minor units is left
 * beside its value in lira: 2,000,000,000 becomes 20,000,000. The region is passed on under
 * another name, with its value unchanged.
 */
export function toEngineInput({
  region,
  investmentMinor,
  annualTaxableBaseMinor,
  discountRate,
  ...input
}: EligibilityInput): EligibilityEngineInput {
  return {
    ...input,
    manualRegion: region,
    investment: fromMinor(investmentMinor),
    annualTaxableBase: minorToLira(annualTaxableBaseMinor),
    discountRate: discountRate === null ? null : D(discountRate),
  };
}

/** "40", "40,5" and "%1.5" as fractions of one. */
function discountRateOf(text: string | null): string | null {
  // An absent rate is allowed and stays null; only one that was written and can't be read is
  // refused.
  if (text === null) return null;
  const fraction = percentOrNone(text);
  if (!fraction) throw refusal('İskonto oranı yüzde olarak yazılmalıdır (örneğin 40).');
  return fraction;
}

/**
 * Reads an amount into minor units. No text gives null, while a text that holds no usable amount
 * is refused with the field's label in the message.
 */
function minorOf(text: string | null, label: string): number | null {
  if (text === null) return null;
  let minor: bigint | null;
  try {
    minor = parseMoneyInput(text);
  } catch {
    throw refusal(`${label} 1.234,56 biçiminde yazılmalıdır.`);
  }
  // The range is checked while the value is still a bigint. Above 9,007,199,254,740,991 a number
  // can no longer hold every whole value, so converting first could change the amount unnoticed.
  if (minor === null || minor < 0n || minor > BigInt(Number.MAX_SAFE_INTEGER))
    throw refusal(`${label} geçerli bir tutar olmalıdır.`);
  return bigIntToMinor(minor);
}

/** The parameters of the eligibility report as the input of the evaluation. */
export function eligibilityInputFromReportParams(params: ReportParams): EligibilityInput {
  const text = (key: string) => textParam(params, key);
  const region = text('bolge');
  // The three parsers run before the schema and throw on their own, so their order decides which
  // error is reported when several values are wrong.
  const discountRate = discountRateOf(text('iskonto'));
  // An absent amount becomes 0, as the investment is not among the nullable amounts; the taxable
  // base below stays null.
  const investmentMinor = minorOf(text('tutar'), 'Sabit yatırım tutarı') ?? 0;
  const annualTaxableBaseMinor = minorOf(text('matrah'), 'Yıllık matrah');
  // An absent region stays null, and text that is not a number becomes NaN, which the schema
  // refuses. Kind and technology turn null into undefined because a Zod default replaces only
  // undefined. A flag is set only by a real true, not by a text such as "true".
  const { data, error } = eligibilityInputSchema.safeParse({
    province: text('il'),
    district: text('ilce'),
    region: region && Number(region),
    inIstanbul: params.istanbul === true,
    industrialZone: params.osb === true,
    ek5District: params.ek5 === true,
    earthquakeZone: params.deprem === true,
    investmentKind: text('cins') ?? undefined,
    investmentMinor,
    naceCode: text('nace'),
    priorityClause: text('bent'),
    declaredTechnology: text('teknoloji') ?? undefined,
    priorityTopicDeclared: params.konuBeyani === true,
    localTopicDeclared: params.yerelKonu === true,
    usedAssets: params.kullanilmis === true,
    electricity: params.elektrik === true,
    financeInsurance: params.finans === true,
    buildOperateModel: params.yapIsletDevret === true,
    preApplicationSpending: params.oncekiHarcama === true,
    annualTaxableBaseMinor,
    discountRate,
  });
  // A report's form has no fields of these names to mark: the message itself says what is wrong.
  if (error) throw fieldErrors(error.issues.map(({ path, message }) => ({ path: path.join('.'), message })));
  return data;
}
