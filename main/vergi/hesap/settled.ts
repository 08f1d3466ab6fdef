// Whether a saved calculation still fits the records from which it was made.
import { z } from 'zod';
import { atOnce, type Steps } from '#shared/data/steps.ts';
import { type Basis, outdatedBy, type Settled } from '#shared/money/settled.ts';
import { formatMoneyMinor, formatTRY } from '#shared/text/display.ts';
import { storedSonuc, toSonucDto, type VergiSonucDto } from '#shared/vergi/hesap/transfer.ts';
import { VERGI_PARAMETRE_KODLARI } from '#shared/vergi/parameter-codes.ts';
import { type VergiHesapIstegi, vergiHesapIstegiSchema } from '#shared/vergi/requests.ts';
import type { VergiAraci } from '#shared/vergi/tools.ts';
import { parseJson } from '#shared/wire/parse-json.ts';
import type { Db } from '../../db/connection.ts';
import { listLegalParameterVersions } from '../../db/stores/parametre/legal-parameters.ts';
import type { TaxCalculationRow } from '../../db/stores/vergi/tax-calculations.ts';
import { runTool, type ToolScope } from '../araclar/adapters.ts';
import { nameOfSaved, outdatedOrigin, settledResult } from '../girdiler/saved.ts';
import { recordedAmounts } from '../girdiler/suggestions.ts';

const RENEW = 'Hesabı açıp güncel tutarlarla yeniden kaydedin.';

/** Amounts of other records that stand in a calculation's input, each with why it wasn't certain even then. */
const takenSchema = z.record(z.string(), z.object({ tutar: z.string(), kusur: z.string().nullable() }));
export type TakenAmounts = z.output<typeof takenSchema>;
/** Beside them the period that was chosen: two fiscal years may bear the name in the input. */
const storedSources = z.object({
  kayitlar: takenSchema.catch({}),
  periodId: z.string().nullable().catch(null),
});
const sourcesOf = ({ sourcesJson }: TaxCalculationRow) =>
  storedSources.safeParse(parseJson(sourcesJson)).data ?? { kayitlar: {}, periodId: null };

/** Every amount of an input, in kuruş; of an income also what its costs leave. */
function amountsIn(input: unknown): number[] {
  if (typeof input !== 'object' || input === null) return [];
  const { brutMinor, gercekGiderMinor } = input as Partial<Record<string, unknown>>;
  const left =
    typeof brutMinor === 'number' && typeof gercekGiderMinor === 'number'
      ? [brutMinor - gercekGiderMinor]
      : [];
  return [
    ...left,
    ...Object.entries(input).flatMap(([name, value]) =>
      typeof value === 'number' ? (name.endsWith('Minor') ? value : []) : amountsIn(value),
    ),
  ];
}

interface Scope extends ToolScope {
  companyId: string;
}

function* recorded(db: Db, scope: Scope, istek: VergiHesapIstegi): Steps<TakenAmounts> {
  const amounts = yield* recordedAmounts(db, scope, istek);
  return Object.fromEntries(
    amounts.map(({ label, figure: { value, status, note } }) => [
      label,
      { tutar: formatTRY(value), kusur: status === 'kesin' ? null : (note ?? null) },
    ]),
  );
}

/** What an input took over from other records, to the kuruş. */
export function* takenAmounts(db: Db, scope: Scope, istek: VergiHesapIstegi): Steps<TakenAmounts> {
  const entered = new Set(amountsIn(istek.girdi).map((minor) => formatMoneyMinor(minor)));
  const known = yield* recorded(db, scope, istek);
  return Object.fromEntries(Object.entries(known).filter(([, { tutar }]) => entered.has(tutar)));
}

/** Why amounts that were taken over no longer stand in the records, or stand there in doubt. */
function outdatedTaken(db: Db, scope: Scope, row: TaxCalculationRow, istek: VergiHesapIstegi) {
  const taken = Object.entries(sourcesOf(row).kayitlar);
  if (!taken.length) return null;
  const today = atOnce(recorded(db, scope, istek));
  const basisOf = (amountOf: (name: string, then: string) => string): Basis =>
    Object.fromEntries(taken.map(([name, { tutar }]) => [name, amountOf(name, tutar)]));
  return (
    outdatedBy(
      nameOfSaved(row),
      basisOf((_, then) => then),
      basisOf((name) => today[name]?.tutar ?? 'kayıtlarda yok'),
      RENEW,
    ) ??
    taken.map(([name, { kusur }]) => (kusur ? null : today[name]?.kusur)).find(Boolean) ??
    null
  );
}

/** What they give follows from more than their input: an earlier month, a ledger. */
const NOT_REPEATED: readonly VergiAraci[] = ['kdv', 'adat'];

/** The tools that start from the records of certificates, whatever was typed. */
const FROM_CERTIFICATES: readonly VergiAraci[] = ['tesvik', 'indirimliKv'];

/** Whether a legal value of the tool was entered, corrected or withdrawn since. */
const legalValuesTouched = (db: Db, arac: VergiAraci, since: string): boolean =>
  listLegalParameterVersions(db, { codes: VERGI_PARAMETRE_KODLARI[arac] }).some(
    ({ updatedAt }) => updatedAt > since,
  );

/** What the same input gives today, where legal values or certificates have become others. */
function outdatedAmounts(
  db: Db,
  scope: Scope,
  row: TaxCalculationRow,
  sonuc: VergiSonucDto,
  istek: VergiHesapIstegi,
) {
  const { arac } = istek;
  if (NOT_REPEATED.includes(arac)) return null;
  if (!FROM_CERTIFICATES.includes(arac) && !legalValuesTouched(db, arac, row.createdAt)) return null;
  const basisOf = ({ kalemler }: VergiSonucDto): Basis =>
    Object.fromEntries(
      kalemler.flatMap(({ label, vurgu, figure: { value, unit } }) =>
        vurgu && unit === 'para' ? [[label, formatTRY(value)]] : [],
      ),
    );
  // Whoever reads the calculation reaches its company, whose certificates these are.
  const today = toSonucDto(runTool({ db, assertCompanyAccess() {} }, scope, istek));
  return outdatedBy(nameOfSaved(row), basisOf(sonuc), basisOf(today), RENEW);
}

/** Its analysis gives an amount only its sources. */
const inputSchema = z
  .looseObject({})
  .catch({})
  .transform((girdi) => ({ ...girdi, kaynakRunId: null }));

/** A saved result, with why it no longer fits what it was made of; none when it can't be read. */
export function savedResult(db: Db, row: TaxCalculationRow): Settled<VergiSonucDto> | null {
  const { companyId, kind, inputJson, resultJson } = row;
  const sonuc = storedSonuc(resultJson);
  if (!sonuc) return null;
  const girdi = inputSchema.parse(parseJson(inputJson));
  const { data: istek } = vergiHesapIstegiSchema.safeParse({ arac: kind, girdi });
  const scope = companyId && { companyId, periodId: sourcesOf(row).periodId };
  const outdated =
    outdatedOrigin(db, row, sonuc) ??
    (scope && istek
      ? (outdatedTaken(db, scope, row, istek) ?? outdatedAmounts(db, scope, row, sonuc, istek))
      : null);
  return settledResult(sonuc, outdated);
}
