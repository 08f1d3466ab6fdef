// The vouchers of a period's ledger whose tax is wrong by themselves.
import { type SQL, sql } from 'drizzle-orm';
import type { FindingItem } from '#engine/bulgu/item.ts';
import {
  costsAhead,
  exportsWithVat,
  isOfPerson,
  isWhollySpent,
  neverWithheldOf,
  nextYearsCosts,
  perhapsTaxed,
  rentsNeverTaxed,
  rentsWithoutTax,
  unwithheldOf,
} from '#engine/karsilastirma/taxed-vouchers.ts';
import type { Steps } from '#shared/data/steps.ts';
import { RENT_WITHHOLDING_CODE } from '#shared/parametre/codes.ts';
import { ParameterReader } from '#shared/parametre/reader.ts';
import { ledgerEntries } from '../db/schema/index.ts';
import { companyYears } from '../db/stores/sirket/fiscal-years.ts';
import { legalParameterSet } from '../parametre/parameter-set.ts';
import type { Books } from './books.ts';
import type { VoucherReader } from './voucher-reader.ts';

const { accountName, description } = ledgerEntries;

/** In any spelling: also others, which the texts themselves leave out later. */
const names = (...words: readonly string[]): SQL =>
  sql`(${sql.join(
    words.map(
      (word) => sql`coalesce(${accountName}, '') || ' ' || coalesce(${description}, '') LIKE ${`%${word}%`}`,
    ),
    sql` OR `,
  )})`;
/**
 * An underscore in LIKE stands for exactly one character, whichever it is, so this finds "kira"
 * and "kıra" alike.
 */
const RENT = 'k_ra';
/**
 * One underscore for each letter that spellings may change: "pol__e" matches "poliçe", where two
 * letters in a row can differ.
 */
const RUNS_ON = [
  RENT,
  's_gorta',
  'kasko',
  'pol__e',
  'abone',
  'a_dat',
  'bak_m',
  'l_sans',
  'pe__n',
  'y_ll_k',
  '12 ay',
];

/** By their scopes. */
export function* taxedVouchers(
  { db, period }: Books,
  { read, debitsOf, creditsOf, vouchersOf, backOf, holds }: VoucherReader,
): Steps<Record<string, FindingItem[]>> {
  // Without credits on 601 the lines of 391 are not read, and the steps below run on empty lists
  // without a query.
  const exported = yield* creditsOf('601');
  const taxed = exported.length ? perhapsTaxed(exported, yield* creditsOf('391')) : [];
  const vat = (yield* vouchersOf(taxed)).filter(
    (line) => line.accountCode.startsWith('391') && line.creditMinor,
  );
  // What took the tax back is read along with the vouchers, so that exportsWithVat sees a charge
  // next to its reversal.
  const vatBack = yield* backOf('391', vat);
  const ihracat = vat.length ? exportsWithVat(exported, yield* vouchersOf([...taxed, ...vatBack])) : [];

  // The year comes from the end of the fiscal year and not from the period: an end of 2025-06-30
  // gives 2025.
  const { endDate } = companyYears(db, period.companyId).fiscalYearOf(period);
  const ahead = costsAhead(yield* debitsOf('7', names(...RUNS_ON)), Number(endDate.slice(0, 4)));
  // These lines are needed only to weigh costs that costsAhead has found, so three reads are saved
  // when it finds none.
  const setAside = ahead.length
    ? [...(yield* read('18')), ...(yield* read('28')), ...(yield* backOf('7', ahead))]
    : [];
  // Whole vouchers, since isWhollySpent judges a cost by the lines around it.
  const daysOfAhead = yield* vouchersOf([...ahead, ...setAside]);
  const gelecekYil = nextYearsCosts(ahead.filter((cost) => isWhollySpent(cost, daysOfAhead)));

  const reader = new ParameterReader(legalParameterSet(db).set, period.endDate);
  const rate = reader.decimal(RENT_WITHHOLDING_CODE);
  // Without a rate the two rent scopes are missing from the result, which differs from being there
  // and empty.
  if (!rate) return { ihracat, gelecekYil };
  const taxes = yield* creditsOf('360');
  const costs = yield* debitsOf('7', names(RENT));
  // Rents are judged account by account here, whereas neverWithheldOf below gets those of all
  // accounts together.
  const doubted = [...Map.groupBy(costs, ({ accountCode }) => accountCode).values()].flatMap((ofAccount) =>
    unwithheldOf(ofAccount, taxes, rate),
  );
  // Whoever deducts no VAT has it in his rents.
  const never = holds('191') ? neverWithheldOf(costs, taxes, rate) : [];
  // Keeps a rent out of both scopes at once. The test is by identity, so it works on the line
  // objects taken from costs and not on copies of them.
  const asked = never.filter((cost) => !doubted.includes(cost));
  const rents = [...doubted, ...asked];
  // Read once for both groups, as isOfPerson needs the whole vouchers of either.
  const days = yield* vouchersOf([...rents, ...(yield* backOf('7', rents))]);
  const ofPersons = (some: typeof rents) => some.filter((cost) => isOfPerson(cost, days));
  return {
    ihracat,
    gelecekYil,
    kira: rentsWithoutTax(ofPersons(doubted), rate),
    kiraSorusu: rentsNeverTaxed(ofPersons(asked), rate),
  };
}
