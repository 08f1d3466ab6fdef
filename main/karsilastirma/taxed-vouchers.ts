// The vouchers of a period's ledger whose tax is wrong by themselves.
import { and, gt, not, type SQL, sql } from 'drizzle-orm';
import type { FindingItem } from '#engine/bulgu/item.ts';
import {
  costsAhead,
  exportsWithVat,
  isOfPerson,
  isWhollySpent,
  nextYearsCosts,
  perhapsTaxed,
  rentsWithoutTax,
  unwithheldOf,
  type VoucherLine,
} from '#engine/karsilastirma/taxed-vouchers.ts';
import type { Steps } from '#shared/data/steps.ts';
import { RENT_WITHHOLDING_CODE } from '#shared/parametre/codes.ts';
import { ParameterReader } from '#shared/parametre/reader.ts';
import { ledgerEntries } from '../db/schema/index.ts';
import { carriedVouchersInSteps } from '../db/stores/belge/carried-vouchers.ts';
import { guncelTlMuavin } from '../db/stores/belge/current-ledger.ts';
import { ledgerEntriesInSteps } from '../db/stores/belge/ledger-entries.ts';
import { inList } from '../db/stores/conditions.ts';
import { companyYears } from '../db/stores/sirket/fiscal-years.ts';
import { legalParameterSet } from '../parametre/parameter-set.ts';
import type { Books } from './books.ts';

const { txDate, documentNo, accountName, description, debitMinor, creditMinor } = ledgerEntries;

/** "KİRA", "kira", "KIRA"; also others, which the words themselves leave out later. */
const NAMES_RENT = sql`coalesce(${accountName}, '') || ' ' || coalesce(${description}, '') LIKE '%k_ra%'`;

/** Words of what is paid ahead, in any spelling; the texts themselves decide later. */
const RUNS_ON = sql`(${sql.join(
  ['k_ra', 's_gorta', 'kasko', 'pol__e', 'abone', 'a_dat', 'bak_m', 'l_sans', 'pe__n', 'y_ll_k', '12 ay'].map(
    (word) => sql`coalesce(${accountName}, '') || ' ' || coalesce(${description}, '') LIKE ${`%${word}%`}`,
  ),
  sql` OR `,
)})`;

/** By their scopes; null while there is no ledger to judge. */
export function* taxedVouchers({ db, period }: Books): Steps<Record<string, FindingItem[]> | null> {
  const found = yield* guncelTlMuavin(db, period.companyId, period.id, []);
  if (found.durum === 'eksik') return null;
  const { ledger } = found;
  const { opening, closing } = yield* carriedVouchersInSteps(db, ledger);
  const read = (accountPrefix: string, ...wanted: readonly SQL[]) =>
    ledgerEntriesInSteps(db, ledger, {
      accountPrefix,
      without: not(and(not(opening), not(closing), ...wanted) as SQL),
    });
  const vouchersOf = (lines: readonly VoucherLine[]) => {
    const numbers = lines.map((line) => line.documentNo ?? '');
    return read(
      '',
      inList(txDate, [...new Set(lines.map((line) => line.txDate))]),
      sql`coalesce(${documentNo}, '') IN (SELECT value FROM json_each(${JSON.stringify([...new Set(numbers)])}))`,
    );
  };

  /** Lines that may have taken back those of some accounts. */
  const backOf = (
    accountPrefix: string,
    lines: readonly VoucherLine[],
    back: typeof debitMinor | typeof creditMinor,
  ) =>
    read(accountPrefix, inList(back, [...new Set(lines.map((line) => line.debitMinor || line.creditMinor))]));

  const exported = yield* read('601', gt(creditMinor, 0));
  const taxed = exported.length ? perhapsTaxed(exported, yield* read('391', gt(creditMinor, 0))) : [];
  const ofTaxed = taxed.length ? yield* vouchersOf(taxed) : [];
  const vat = ofTaxed.filter((line) => line.accountCode.startsWith('391') && line.creditMinor);
  const vatBack = vat.length ? yield* backOf('391', vat, debitMinor) : [];
  const ihracat = vat.length ? exportsWithVat(exported, yield* vouchersOf([...taxed, ...vatBack])) : [];

  const { endDate } = companyYears(db, period.companyId).fiscalYearOf(period);
  const ahead = costsAhead(yield* read('7', gt(debitMinor, 0), RUNS_ON), Number(endDate.slice(0, 4)));
  const setAside = ahead.length
    ? [...(yield* read('18')), ...(yield* read('28')), ...(yield* backOf('7', ahead, creditMinor))]
    : [];
  const daysOfAhead = ahead.length ? yield* vouchersOf([...ahead, ...setAside]) : [];
  const gelecekYil = nextYearsCosts(ahead.filter((cost) => isWhollySpent(cost, daysOfAhead)));

  const reader = new ParameterReader(legalParameterSet(db).set, period.endDate);
  const rate = reader.decimal(RENT_WITHHOLDING_CODE);
  if (!rate) return { ihracat, gelecekYil };
  const taxes = yield* read('360', gt(creditMinor, 0));
  const costs = taxes.length ? yield* read('7', gt(debitMinor, 0), NAMES_RENT) : [];
  const doubted = [...Map.groupBy(costs, ({ accountCode }) => accountCode).values()].flatMap((ofAccount) =>
    unwithheldOf(ofAccount, taxes, rate),
  );
  const days = doubted.length
    ? yield* vouchersOf([...doubted, ...(yield* backOf('7', doubted, creditMinor))])
    : [];
  const rents = doubted.filter((cost) => isOfPerson(cost, days));
  return { ihracat, gelecekYil, kira: rentsWithoutTax(rents, rate) };
}
