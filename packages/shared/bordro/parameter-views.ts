// How complete payroll's legal values are today, and what they were in earlier years.
import { z } from 'zod';
import { addDays } from '../dates/iso-date.ts';
import { validOn } from '../dates/span.ts';
import {
  LABOR_CODES,
  LEGAL_INTEREST_CODE,
  PAYROLL_CODES as P,
  SEVERANCE_CODES,
  TARIFF_CODES,
} from '../parametre/payroll-codes.ts';
import { ParameterReader } from '../parametre/reader.ts';
import { USER_ENTERED_PARAMETERS } from '../parametre/seeds/user-entered.ts';
import { askedOf, askedParameterSchema, useOf as asUse } from '../parametre/uses.ts';
import {
  type ParameterSet,
  type ParameterVersion,
  parameterDecimal,
  resolveParameter,
} from '../parametre/versions.ts';
import { figureDtoSchema } from '../wire/figure-dto.ts';
import { type Computed, missingMoney, moneyFigure, summarySchema } from './calculation.ts';
import { SGK_INCENTIVES } from './tesvik/incentives.ts';
import { readTariff } from './ucret/tariff.ts';
import { eligibilityDefinition } from './uygunluk/catalog.ts';

/**
 * Decides which codes the status lists and in what order. A code that stood here twice would be
 * counted twice in the summary; the `Set` prevents that for codes that the tariffs share. An
 * incentive with neither a rate nor a daily amount adds nothing, because `flatMap` drops the empty
 * array.
 */
export const PAYROLL_PARAMETER_GROUPS: readonly { title: string; codes: readonly string[] }[] = [
  {
    title: 'Asgari ücret ve SGK primleri',
    codes: [
      P.minimumWage,
      P.pekCeilingMultiplier,
      P.fullMonthDays,
      P.sgkEmployeeRate,
      P.sgkEmployerRate,
      P.unemploymentEmployeeRate,
      P.unemploymentEmployerRate,
      P.treasuryGeneral,
      P.treasuryManufacturing,
      P.mealExemptionSgk,
    ],
  },
  {
    title: 'Gelir ve damga vergisi',
    codes: [
      ...new Set(Object.values(TARIFF_CODES).flat()),
      P.stampRate,
      ...P.disability,
      P.mealExemptionIncomeTax,
      P.transportExemptionIncomeTax,
    ],
  },
  { title: 'Kıdem, ihbar ve yıllık izin', codes: Object.values(SEVERANCE_CODES).flat() },
  { title: 'İşçilik alacakları ve faiz', codes: [...Object.values(LABOR_CODES), LEGAL_INTEREST_CODE] },
  {
    title: 'SGK teşvikleri',
    codes: SGK_INCENTIVES.flatMap(({ rateCode, dailyAmountCode }) => rateCode ?? dailyAmountCode ?? []),
  },
  { title: 'Emekli çalışan (SGDP)', codes: [P.sgdpEmployeeRate, P.sgdpEmployerRate] },
];

const nullableText = z.string().nullable();

/**
 * `parameterId` is null when no version is valid on `asOf`; the item is still listed, so that the
 * gap shows.
 */
export const parameterStatusSchema = z.object({
  asOf: z.string(),
  groups: z.array(
    z.object({
      title: z.string(),
      items: z.array(
        askedParameterSchema.omit({ validTo: true, basis: true }).extend({
          label: z.string(),
          parameterId: nullableText,
        }),
      ),
    }),
  ),
  summary: z.object({ total: z.int(), present: z.int(), missing: z.int(), unverified: z.int() }),
});
type ParameterStatusView = z.output<typeof parameterStatusSchema>;

/** Nobody can enter a value for a support that has ended or hasn't begun. */
function isOutOfTime(code: string, asOf: string): boolean {
  // The code is matched with the same `rateCode ?? dailyAmountCode` that fills the incentive
  // group; the two must change together. A code that belongs to no incentive finds nothing here
  // and counts as in time.
  const incentive = SGK_INCENTIVES.find(
    ({ rateCode, dailyAmountCode }) => code === (rateCode ?? dailyAmountCode),
  );
  const definition = incentive && eligibilityDefinition(incentive.key);
  // Without a definition the answer is false, so the code stays listed as missing and isn't
  // dropped silently.
  return definition !== undefined && !validOn(definition, asOf);
}

/**
 * Resolves each grouped code on `asOf`, then counts the statuses of the items that are left, so
 * the summary agrees with the lists by construction.
 */
export function buildParameterStatus(set: ParameterSet, asOf: string): ParameterStatusView {
  // Later entries overwrite earlier ones in a `Map`, so sorting by start date makes the name of
  // the newest named version win, even if that version starts after `asOf`. Versions without a
  // name are passed over and don't erase an older name.
  const names = new Map(
    set
      .toSorted((a, b) => a.validFrom.localeCompare(b.validFrom))
      .flatMap(({ code, name }) => (name ? [[code, name]] : [])),
  );
  const groups: ParameterStatusView['groups'] = PAYROLL_PARAMETER_GROUPS.map(({ title, codes }) => ({
    title,
    items: codes.flatMap((code) => {
      const version = resolveParameter(set, code, asOf);
      // Only a code that has no version is dropped; a value that was entered for an ended support
      // still shows. What is dropped here is also left out of the total, so it doesn't count as
      // missing.
      if (!version && isOutOfTime(code, asOf)) return [];
      // The ledger's own name comes first, then the name in the list of values that the user
      // enters, then the bare code.
      const label = names.get(code) ?? USER_ENTERED_PARAMETERS[code]?.[0] ?? code;
      const { status, value, validFrom } = askedOf(code, version);
      return { code, label, status, value, validFrom, parameterId: version?.id ?? null };
    }),
  }));
  const statuses = groups.flatMap(({ items }) => items.map(({ status }) => status));
  // `Object.groupBy` makes no key for a status that doesn't occur, hence the empty defaults.
  // Unverified values are part of those present: with 30 items, 2 `yok` and 5 `dogrulanmali`, the
  // summary says 28 present, 2 missing and 5 unverified.
  const { yok = [], dogrulanmali = [] } = Object.groupBy(statuses, (status) => status);
  const total = statuses.length;
  return {
    asOf,
    groups,
    summary: { total, present: total - yok.length, missing: yok.length, unverified: dogrulanmali.length },
  };
}

/**
 * Each row is a code, its label and the kind of its value: an amount, a multiplier or a rate. The
 * labels are fixed here and don't follow the names in the ledger.
 */
const HISTORY_ROWS = [
  [P.minimumWage, 'Brüt aylık asgari ücret (prime esas kazanç alt sınırı)', 'tutar'],
  [P.pekCeilingMultiplier, 'Prime esas kazanç üst sınırı — asgari ücretin katı', 'katsayi'],
  [P.fullMonthDays, 'Tam ayda prim ödeme gün sayısı', 'katsayi'],
  [P.sgkEmployeeRate, 'SGK sigortalı (işçi) prim oranı', 'oran'],
  [P.sgkEmployerRate, 'SGK işveren prim oranı', 'oran'],
  [P.unemploymentEmployeeRate, 'İşsizlik sigortası işçi payı', 'oran'],
  [P.unemploymentEmployerRate, 'İşsizlik sigortası işveren payı', 'oran'],
  [P.treasuryGeneral, 'Hazine indirimi — genel sektör (puan)', 'oran'],
  [P.treasuryManufacturing, 'Hazine indirimi — imalat sektörü (puan)', 'oran'],
  [P.stampRate, 'Damga vergisi — ücret ödemeleri', 'oran'],
  [P.disability[0], 'Engellilik indirimi — 1. derece (aylık)', 'tutar'],
  [P.disability[1], 'Engellilik indirimi — 2. derece (aylık)', 'tutar'],
  [P.disability[2], 'Engellilik indirimi — 3. derece (aylık)', 'tutar'],
  [P.mealExemptionIncomeTax, 'Gelir vergisi yemek bedeli istisnası (günlük)', 'tutar'],
  [P.transportExemptionIncomeTax, 'Gelir vergisi yol (toplu taşıma) istisnası (günlük)', 'tutar'],
  [P.mealExemptionSgk, 'SGK priminden istisna yemek bedeli (günlük)', 'tutar'],
  [SEVERANCE_CODES.ceiling, 'Kıdem tazminatı tavanı', 'tutar'],
] as const;

/**
 * There is no status for a missing value, because these fields describe versions that exist.
 */
const dated = { status: z.enum(['ONAYLI', 'DOGRULANMALI']), basis: z.string() };
const periodsSchema = z.array(
  z.object({ from: z.string(), to: nullableText, amount: figureDtoSchema, ...dated }),
);
const tariffSchema = z.object({
  brackets: z.array(z.object({ lower: z.string(), upper: nullableText, rate: z.string() })),
  error: nullableText,
});

export const historicParametersSchema = summarySchema.extend({
  year: z.int(),
  rows: z.array(
    z.object({
      code: z.string(),
      label: z.string(),
      kind: z.enum(['tutar', 'katsayi', 'oran']),
      versions: z.array(
        z.object({ value: z.string(), effectiveFrom: z.string(), effectiveTo: z.string(), ...dated }),
      ),
    }),
  ),
  wageTariff: tariffSchema,
  otherTariff: tariffSchema,
  minimumWage: periodsSchema,
  severanceCeiling: periodsSchema,
});
export type HistoricParameters = z.output<typeof historicParametersSchema>;

/** `versions` oldest first; each is cut to the range and ends where the next begins. */
const effectiveVersions = (versions: readonly ParameterVersion[], from: string, to: string) =>
  versions
    .map((version, index) => {
      // The cut relies on the order of `versions`: the next element must be the next to begin. For
      // 2024, an open version from 2023-07-01 followed by one from 2024-07-01 gives 2024-01-01 to
      // 2024-06-30, then 2024-07-01 to 2024-12-31.
      const next = versions[index + 1];
      const ends = [to, version.validTo ?? to, next ? addDays(next.validFrom, -1) : to];
      // The earliest of the three ends wins; ISO dates compare correctly as text. If two versions
      // begin on the same day, the first one ends the day before it starts, and the filter below
      // removes it.
      const effectiveTo = ends.reduce((earliest, end) => (end < earliest ? end : earliest));
      return {
        ...asUse(version),
        effectiveFrom: version.validFrom > from ? version.validFrom : from,
        effectiveTo,
      };
    })
    .filter(({ effectiveFrom, effectiveTo }) => effectiveFrom <= effectiveTo);

/** Newest first. */
const periodsOf = (reader: ParameterReader, code: string) =>
  reader
    .versionsBetween(code, '0000', '9999')
    .toReversed()
    .map((version) => {
      // Marked even if the value turns out not to be a number, so the version still appears among
      // the parameters used.
      reader.markUsed(version);
      const { validFrom, validTo, status, basis } = asUse(version);
      // A version whose value can't be read as a number keeps its place in the list with a missing
      // amount. Zero is a `Decimal` object and therefore truthy, so it counts as a value.
      const value = parameterDecimal(version);
      const amount = value
        ? moneyFigure(value, [reader.source(code, validFrom)])
        : missingMoney(`${code} sürümünün değeri sayı değil.`);
      return { from: validFrom, to: validTo, amount, status, basis };
    });

/**
 * One reader serves the rows, the tariffs and the period lists, and gathers what they use. Its
 * summary has to be spread last in the result: object fields are evaluated in order, and an
 * earlier call would miss whatever is marked after it. The two period lists cover all years, not
 * just `year`.
 */
export function buildHistoricParameters(set: ParameterSet, year: number): Computed<HistoricParameters> {
  const reader = new ParameterReader(set);
  const [from, to] = [`${year}-01-01`, `${year}-12-31`];
  const tariff = (kind: 'ucret' | 'ucretDisi') => {
    // The tariff is read on the last day of the year, so a change during the year shows only in
    // its final form. If it can't be read, the brackets are empty and `error` says why; a bracket
    // without an upper limit gets null.
    const { brackets, error } = readTariff(reader, to, kind);
    return {
      brackets: (brackets ?? []).map(({ lower, upper, rate }) => ({
        lower: lower.toString(),
        upper: upper?.toString() ?? null,
        rate: rate.toString(),
      })),
      error,
    };
  };
  return {
    year,
    rows: HISTORY_ROWS.map(([code, label, kind]) => {
      const versions = reader.versionsBetween(code, from, to);
      for (const version of versions) reader.markUsed(version);
      return { code, label, kind, versions: effectiveVersions(versions, from, to) };
    }),
    wageTariff: tariff('ucret'),
    otherTariff: tariff('ucretDisi'),
    minimumWage: periodsOf(reader, P.minimumWage),
    severanceCeiling: periodsOf(reader, SEVERANCE_CODES.ceiling),
    ...reader.summary(),
  };
}
