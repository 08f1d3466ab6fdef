// What the uploaded or synchronised ledger holds of an item of the cross-check.
import type { RecordedSide } from '#engine/kaynak/cross-check.ts';
import { canonicalCode } from '#shared/analiz/accounts/account-code.ts';
import { entryNet } from '#shared/belge/muavin/entry.ts';
import type { Steps } from '#shared/data/steps.ts';
import { covers } from '#shared/kaynak/capraz/codes.ts';
import { figure } from '#shared/money/figure.ts';
import { bigIntToMinor, minorToDecimal } from '#shared/money/minor.ts';
import { src } from '#shared/money/source-ref.ts';
import { formatDate } from '#shared/text/dates.ts';
import { formatInteger } from '#shared/text/display.ts';
import type { Db } from '../../db/connection.ts';
import { type CurrentLedger, currentLedger, guncelTlMuavin } from '../../db/stores/belge/current-ledger.ts';
import { muavinHesapNetleriInSteps } from '../../db/stores/belge/ledger-totals.ts';
import { entriesOfYear } from '../../db/stores/belge/standing-balances.ts';
import { latestCashBalances } from '../../db/stores/nakit/account-balances.ts';
import { companyYears } from '../../db/stores/sirket/fiscal-years.ts';
import { joined, LIRA, none } from './side-figures.ts';

/** A company's books of a period. */
interface Books {
  db: Db;
  companyId: string;
  periodId: string;
}

/**
 * A ledger in several files carries the same balance forward in each. What a journal carried into its period bears the days
 * on which it arose.
 */
function* netsOf(
  { db, companyId }: Books,
  chosen: CurrentLedger,
  mainAccounts: readonly string[],
  to: string,
) {
  const { parti, partiler } = chosen;
  // With a single file nothing can be carried forward twice, so the totals come straight from the
  // store. From two files on, the nets are added up here, entry by entry.
  if (partiler.length < 2) {
    // A ledger that came from a journal is asked for by its batch id, any other by the ledger that
    // was chosen with it.
    const ledger = parti.kaynak === 'yevmiye' ? parti.batch.id : chosen.ledger;
    return yield* muavinHesapNetleriInSteps(db, ledger, mainAccounts, to);
  }
  const question = { companyId, accounts: mainAccounts, until: to, currency: LIRA };
  // The ledger is chosen anew for the day asked, as the files that count up to one day may not be
  // those of another. The first choice stands when that finds none.
  const current = (yield* currentLedger(db, question)) ?? chosen;
  // The year is the one that holds the day, with its end cut to that day, so entries later in the
  // same year are not asked for.
  const days = { ...companyYears(db, companyId).fiscalYearAt(to), endDate: to };
  // One sum for each code as the ledger writes it. Entries of 50000 and -20000 on one code leave a
  // netMinor of 30000 and a satir of 2.
  const nets = new Map<string, { kod: string; netMinor: number; satir: number }>();
  for (const accountPrefix of mainAccounts)
    for (const entry of yield* entriesOfYear(db, current, { companyId, accountPrefix, days })) {
      const kod = entry.accountCode;
      const { netMinor = 0, satir = 0 } = nets.get(kod) ?? {};
      nets.set(kod, { kod, netMinor: netMinor + bigIntToMinor(entryNet(entry)), satir: satir + 1 });
    }
  return [...nets.values()];
}

/** Whether the books moved these accounts after the oldest balance, or don't tell. */
export function* movedSince(
  books: Books,
  asOf: string,
  prefixes: readonly string[],
  inBank: boolean,
): Steps<boolean> {
  const { db, companyId, periodId } = books;
  const days = latestCashBalances(db, { companyIds: [companyId], to: asOf })
    .filter(({ bankId }) => Boolean(bankId) === inBank)
    .map(({ balanceDate }) => balanceDate);
  // The oldest balance decides, since the shown total is only as fresh as its oldest part. Of 10
  // March and 28 March it takes the 10th. Without balances the day itself stands in, and the next
  // line then answers false.
  const [oldest = asOf] = days.sort();
  if (oldest === asOf) return false;
  const mainAccounts = prefixes.map((prefix) => canonicalCode(prefix).replace(/\..*/, ''));
  const choice = yield* guncelTlMuavin(db, companyId, periodId, mainAccounts);
  // Without a ledger nobody can tell that the accounts stood still, so the answer is the cautious
  // one.
  if (choice.durum === 'eksik') return true;
  const nets: number[] = [];
  // Both days are asked of the same choice of ledger, so the two sums differ by what was booked
  // between them.
  for (const day of [oldest, asOf]) {
    const sums = yield* netsOf(books, choice, mainAccounts, day);
    nets.push(sums.reduce((sum, { netMinor }) => sum + netMinor, 0));
  }
  // Only the sum over all the accounts is compared. A transfer of 100 from one of them to another
  // leaves it as it was and counts as no movement, which suits a side that shows one total.
  return nets[0] !== nets[1];
}

/** The net balance of some accounts up to a day; what they owe with the other sign. */
export function* ledgerSide(
  books: Books,
  ledgerTo: string,
  prefixes: readonly string[],
  sign: 1 | -1,
): Steps<RecordedSide> {
  // The full codes are kept for the filter below; the ledger itself is asked by main account only,
  // such as 102 for 102.01.
  const wanted = prefixes.map(canonicalCode);
  // An uploaded ledger may part its codes by other marks than dots.
  const mainAccounts = wanted.map((prefix) => prefix.replace(/\..*/, ''));
  const choice = yield* guncelTlMuavin(books.db, books.companyId, books.periodId, mainAccounts);
  if (choice.durum === 'eksik') return { figure: none(choice.neden) };
  const { parti, kapsam } = choice;
  const { fileName, batch } = parti;
  const nets = yield* netsOf(books, choice, mainAccounts, ledgerTo);
  // The nets hold whole main accounts, so those outside the wanted codes must go. The ledger's
  // code is brought to the canonical form first, or another separator would hide a match.
  const accounts = nets.filter(({ kod }) => wanted.some((prefix) => covers(prefix, canonicalCode(kod))));
  // The entries are counted, not the accounts: the count tells a balance of zero, which is a
  // figure, from an account without entries, which has none.
  const [count, list] = [accounts.reduce((sum, { satir }) => sum + satir, 0), prefixes.join(', ')];
  // With a sign of -1 a net of -250000 counts as 250000, so debts compare as positive amounts.
  const amount = minorToDecimal(accounts.reduce((sum, { netMinor }) => sum + sign * netMinor, 0));
  const source = src('kayit', batch.id, `Muavin yüklemesi: ${fileName}`, {
    amount,
    table: 'ledger_batches',
    ...(kapsam && { date: kapsam.to }),
  });
  return {
    figure: count
      ? figure(amount, [source], {
          unit: 'para',
          note: `Muavin yüklemesindeki ${formatInteger(count)} hareketin (${list}) ${ledgerTo} tarihine kadarki net bakiyesi.`,
        })
      : none(
          `Muavin yüklemesinde ${ledgerTo} tarihine kadar ${list} hesap kodlu hareket bulunamadı.`,
          `${list} muavin hareketi`,
        ),
    note: joined(
      // Both sides are the same vouchers.
      parti.kaynak === 'yevmiye' &&
        'Muavin aynı programın yevmiyesinden türetildiği için bu satır bağımsız bir karşılaştırma değildir.',
      kapsam &&
        `Muavin ${formatDate(kapsam.from)} – ${formatDate(kapsam.to)} hareketlerini kapsar; devir satırı yoksa açılış bakiyesi eksik kalır.`,
    ),
  };
}
