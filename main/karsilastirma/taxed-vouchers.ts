// The vouchers of a period's ledger whose tax is wrong by themselves.
import { and, gt, not, type SQL, sql } from 'drizzle-orm';
import type { FindingItem } from '#engine/bulgu/item.ts';
import {
  exportsWithVat,
  isOfPerson,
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
import { legalParameterSet } from '../parametre/parameter-set.ts';
import type { Books } from './books.ts';

const { txDate, accountName, description, debitMinor, creditMinor } = ledgerEntries;

/** "KİRA", "kira", "KIRA"; also others, which the words themselves leave out later. */
const NAMES_RENT = sql`coalesce(${accountName}, '') || ' ' || coalesce(${description}, '') LIKE '%k_ra%'`;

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
  const daysOf = (lines: readonly VoucherLine[]) =>
    inList(txDate, [...new Set(lines.map((line) => line.txDate))]);

  const exported = yield* read('601', gt(creditMinor, 0));
  const vat = exported.length ? yield* read('391', gt(creditMinor, 0), daysOf(exported)) : [];
  const ihracat = vat.length ? exportsWithVat(yield* read('', daysOf(exported))) : [];

  const reader = new ParameterReader(legalParameterSet(db).set, period.endDate);
  const rate = reader.decimal(RENT_WITHHOLDING_CODE);
  if (!rate) return { ihracat };
  const taxes = yield* read('360', gt(creditMinor, 0));
  const costs = taxes.length ? yield* read('7', gt(debitMinor, 0), NAMES_RENT) : [];
  const doubted = [...Map.groupBy(costs, ({ accountCode }) => accountCode).values()].flatMap((ofAccount) =>
    unwithheldOf(ofAccount, taxes, rate),
  );
  const days = doubted.length ? yield* read('', daysOf(doubted)) : [];
  const rents = doubted.filter((cost) => isOfPerson(cost, days));
  return { ihracat, kira: rentsWithoutTax(rents, rate) };
}
