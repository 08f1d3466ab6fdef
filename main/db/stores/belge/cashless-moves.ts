// What a program's vouchers move between capital, assets and loans without any money.
import { sql } from 'drizzle-orm';
import { CURRENT_ACCOUNTS } from '#shared/analiz/accounts/current-accounts.ts';
import type { CashlessMove } from '#shared/analiz/cashless-moves.ts';
import { firmWords } from '#shared/text/party-key.ts';
import type { Db } from '../../connection.ts';
import { journalLines } from '../../schema/index.ts';
import { linesOfAccounts } from '../analiz/trial-balance-lines.ts';
import type { TrialBalanceRow } from '../analiz/trial-balances.ts';
import { inList } from '../conditions.ts';
import { heldBooks } from './journal-opening.ts';

/** A company whose owner has all of the other one, too, takes it over without new shares: what it brings is a reserve. */
const CAPITAL = ['500', '501', '520', '529', '549'];
const ACCUMULATED = ['257', '268', '278'];
const ADVANCES = ['159', '179', '259', '269', '279'];
const CASH = '10';
const STOCKS = ['15', '17'];
const FIXED_ASSETS = ['25', '26', '27'];

const codesIn = (groups: readonly string[]) =>
  groups.flatMap((group) => Array.from({ length: 10 }, (_, digit) => `${group}${digit}`));

/**
 * What partners bring in beside money, or they and suppliers turn into capital; goods and machines come with their VAT, and a
 * company that is merged with all that it has and owes.
 */
const BROUGHT = codesIn(['1', '2', '3', '4']).filter((group) => group !== CASH);

const LENT = [...new Set(Object.values(CURRENT_ACCOUNTS).flat())];
const DIVIDENDS = ['640', '641'];
const INTEREST = ['642', '646', '656', '660', '661', '780', '797'];
/** With the taxes that are added to interest or withheld from it. */
const BESIDE_INTEREST = [...LENT, ...INTEREST, '190', '191', '360', '391'];
/** What else the same firm may owe or be owed. */
const CLAIMS = ['12', '13', '159', '22', '23', '32', '33', '34', '42', '43', '44'];
const MAIN_CODES = codesIn(codesIn(['1', '2', '3', '4', '5', '6', '7']));
/** Behind them an account may say what it is for. */
const TELLING_WORDS = 2;

interface Posted extends CashlessMove {
  voucher: string;
  mainCode: string;
  debited: number;
  credited: number;
}

const sumOf = (posted: readonly Posted[]) => posted.reduce((sum, { minor }) => sum + minor, 0);
const under = (posted: readonly Posted[], groups: readonly string[]) =>
  posted.filter(({ mainCode }) => groups.some((group) => mainCode.startsWith(group)));

/** Partners may pay a part of their capital in money, and get what the company had when it ends in another one. */
function capitalInKind(posted: readonly Posted[]): readonly Posted[] {
  const cash = under(posted, [CASH]);
  const brought = under(posted, BROUGHT);
  const raised = sumOf(under(posted, ['5']));
  const [first] = under(posted, CAPITAL);
  // A merged company may owe more than it has beside its money.
  if (!first || !brought.some(({ minor }) => minor * raised < 0) || sumOf(posted) !== 0) return [];
  if (cash.some(({ credited, debited }) => (raised > 0 ? credited : debited) > 0)) return [];
  return [...brought, { ...first, minor: -sumOf(brought) }];
}

/** Goods that the company takes into use itself, or machines that it is to sell. An advance was money for what came of it. */
function reclassified(posted: readonly Posted[]): readonly Posted[] {
  if (posted.some(({ mainCode }) => ADVANCES.includes(mainCode))) return [];
  // Depreciation that production bears goes into stocks, too.
  if (posted.some(({ mainCode, credited }) => ACCUMULATED.includes(mainCode) && credited > 0)) return [];
  const sides = [under(posted, STOCKS), under(posted, FIXED_ASSETS)];
  return sides.every((side) => sumOf(side) !== 0) && sumOf(sides.flat()) === 0 ? sides.flat() : [];
}

/** What a sister company owes for goods is taken off what it has lent. */
const setOff = (posted: readonly Posted[], firmOn: (accountCode: string) => string): readonly Posted[] =>
  sumOf(posted) === 0 &&
  posted.every(
    ({ mainCode, accountCode }, _, [first]) =>
      !mainCode.startsWith(CASH) && first && firmOn(accountCode) === firmOn(first.accountCode),
  )
    ? posted
    : [];

/** What partners and sister companies charge or are charged, with its VAT or less its withheld tax. */
function addedInterest(posted: readonly Posted[]): CashlessMove[] {
  // One voucher often holds the year's interest of all of them: income is owed to the company, costs by it.
  const sides = [1, -1].map((sign) => ({
    results: posted.filter(({ mainCode, minor }) => INTEREST.includes(mainCode) && minor * sign > 0),
    loans: posted.filter(({ mainCode, minor }) => LENT.includes(mainCode) && minor * sign < 0),
  }));
  const isWhole = posted.every(({ mainCode }) => BESIDE_INTEREST.includes(mainCode));
  if (!isWhole || sides.some(({ results, loans }) => !results.length !== !loans.length)) return [];
  return sides.flatMap(({ results, loans }) => {
    const owed = sumOf(loans);
    const added = Math.min(1, Math.abs(owed / sumOf(results)));
    return results.flatMap(({ accountCode, minor }) =>
      loans.map((loan) => ({
        accountCode,
        minor: Math.round((minor * added * loan.minor) / owed),
        addedTo: loan.accountCode,
      })),
    );
  });
}

/**
 * Capital that was paid with a machine, a partner's loan or a whole company, goods that became fixed assets, and loans that
 * were set off against other debts of the same firm. Where these accounts alone don't make up a voucher, money may have moved.
 */
export function cashlessMoves(db: Db, mizan: Pick<TrialBalanceRow, 'id' | 'sourceInfoJson'>): CashlessMove[] {
  const journalId = heldBooks(mizan)?.journalId;
  if (!journalId) return [];
  const voucher = sql`json_array(tx_date, voucher_type, voucher_no)`;
  const counted = sql`import_id = ${journalId} AND line_class = 'normal' AND in_trial_balance
    AND voucher_no IS NOT NULL`;
  // By their main codes alone: large books have a million lines.
  const postedBeside = (rare: readonly string[], others: readonly string[]) => {
    const numbers = db.all<{ voucherNo: string }>(sql`
      SELECT DISTINCT voucher_no AS voucherNo FROM ${journalLines}
      WHERE ${counted} AND ${inList(journalLines.mainCode, rare)}`);
    if (!numbers.length) return [];
    const rows = db.all<Posted>(sql`
      SELECT ${voucher} AS voucher, main_code AS mainCode, account_code AS accountCode,
        sum(credit_minor - debit_minor) AS minor, sum(debit_minor) AS debited, sum(credit_minor) AS credited
      FROM ${journalLines}
      WHERE ${counted} AND ${inList(journalLines.mainCode, [...rare, ...others])}
        AND voucher_no IN (SELECT value FROM json_each(${JSON.stringify(numbers.map(({ voucherNo }) => voucherNo))}))
      GROUP BY voucher, main_code, account_code ORDER BY voucher, account_code`);
    return [...Map.groupBy(rows, (row) => row.voucher).values()];
  };
  // Capital may be raised out of other equity in the same voucher.
  const ofCapital = postedBeside(CAPITAL, codesIn([CASH, ...BROUGHT, ...codesIn(['5'])])).flatMap(
    capitalInKind,
  );
  const told = new Set(ofCapital.map((posted) => posted.voucher));
  const ofGoods = postedBeside(codesIn(FIXED_ASSETS), codesIn(STOCKS)).flatMap(reclassified);
  const firms = new Map(
    linesOfAccounts(db, mizan.id, CLAIMS).map(({ accountCode, accountName }) => [
      accountCode.trim(),
      firmWords(accountName).slice(0, TELLING_WORDS).join(' '),
    ]),
  );
  const besideLoans = postedBeside(LENT, MAIN_CODES);
  const ofLoans = besideLoans.flatMap((posted) =>
    setOff(posted, (accountCode) => firms.get(accountCode.trim()) || accountCode),
  );
  const paidDividends = postedBeside(DIVIDENDS, [...codesIn([CASH]), ...LENT]).flatMap((posted) => {
    if (sumOf(under(posted, [CASH])) >= 0) return [];
    // A part may still be owed, and a loan may be paid back in the same voucher.
    const debts = under(posted, LENT).map(({ debited }) => debited);
    let owed = debts.reduce((sum, debited) => sum + debited, 0);
    // Of two companies' dividends in one voucher the one that is owed is known by its amount.
    const owedFirst = under(posted, DIVIDENDS).toSorted(
      (a, b) => Number(debts.includes(b.minor)) - Number(debts.includes(a.minor)),
    );
    return owedFirst.flatMap(({ accountCode, minor }) => {
      const paid = Math.max(minor - owed, 0);
      owed = Math.max(owed - minor, 0);
      return paid ? { accountCode, minor: paid, isPaidDividend: true as const } : [];
    });
  });
  const moved = [...ofCapital, ...[...ofGoods, ...ofLoans].filter((posted) => !told.has(posted.voucher))];
  return [
    ...moved.map(({ accountCode, minor }) => ({ accountCode, minor })),
    ...paidDividends,
    ...besideLoans.flatMap(addedInterest),
  ];
}
