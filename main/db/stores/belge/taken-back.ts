// What a program's books took back or moved on their tax accounts: no tax arose of it.
import { type SQL, sql } from 'drizzle-orm';
import { tekduzenAccount } from '#shared/analiz/tablolar/chart/accounts.ts';
import type { ParsedMizanLine } from '#shared/analiz/tablolar/lines/parsed-mizan.ts';
import { sumOf } from '#shared/analiz/tablolar/lines/sums.ts';
import { INVOICED_AHEAD } from '#shared/beyanname/estimates/accounts.ts';
import type { Refunds } from '#shared/beyanname/estimates/vat-netting.ts';
import { type Decimal, ZERO } from '#shared/money/decimal.ts';
import { minorToDecimal } from '#shared/money/minor.ts';
import type { Db } from '../../connection.ts';
import { journalLines } from '../../schema/index.ts';
import { inList } from '../conditions.ts';

const { mainCode } = journalLines;
/** Costs without their reflection, produce, building works, wages, what was accrued of them, and profits. */
const PAID_TO_OTHERS = [
  '150',
  '258',
  '335',
  '381',
  '570',
  '710',
  '720',
  '730',
  '740',
  '750',
  '760',
  '770',
  '780',
];

const OF_PERIOD = sql`in_trial_balance`;
/** The lines before a period that begins amid a year, since a day of that year. */
export const earlierLines = (since: string, until: string): SQL =>
  sql`NOT in_trial_balance AND substr(tx_date, 1, 10) >= ${since} AND substr(tx_date, 1, 10) < ${until}`;

/** The accounts under these main ones that the lines post to. */
export const postedAccounts = (
  db: Db,
  journalId: string,
  mainCodes: readonly string[],
  counted: SQL,
): string[] =>
  db
    .all<{ code: string }>(sql`
      SELECT DISTINCT account_code AS code FROM ${journalLines}
      WHERE import_id = ${journalId} AND ${inList(mainCode, mainCodes)} AND line_class = 'normal' AND ${counted}`)
    .map(({ code }) => code);

/** Those of the accounts that invoices debit with a part of the VAT that they reckon. */
export const invoicedWithVat = (db: Db, journalId: string, accountCodes: readonly string[]): string[] =>
  db
    .all<{ code: string }>(sql`
      SELECT DISTINCT account_code AS code FROM (
        SELECT account_code, debit_minor,
          sum(iif(main_code = '391', credit_minor, 0)) OVER voucher AS reckoned,
          sum(iif(main_code IN ('190', '191'), credit_minor, 0)) OVER voucher AS netted
        FROM ${journalLines}
        WHERE import_id = ${journalId} AND ${inList(mainCode, VAT_ACCOUNTS)} AND line_class = 'normal'
        WINDOW voucher AS (PARTITION BY tx_date, voucher_type, voucher_no)
      ) AS ${journalLines}
      WHERE ${inList(journalLines.accountCode, accountCodes)} AND debit_minor > 0 AND reckoned >= debit_minor
        AND netted = 0`)
    .map(({ code }) => code);

/** What the lines leave on 190 to be carried on once all of their VAT is netted; null while it isn't. */
export function heldOnceNetted(
  db: Db,
  journalId: string,
  { askedBack }: NettedWith,
  counted: SQL,
): Decimal | null {
  const row = db.get<{ held: number; open: number }>(sql`
    SELECT coalesce(sum(iif(main_code = '190', debit_minor - credit_minor, 0)), 0) AS held,
      coalesce(sum(iif(main_code = '191', debit_minor - credit_minor, 0)), 0) AS open
    FROM ${journalLines}
    WHERE import_id = ${journalId} AND main_code IN ('190', '191') AND line_class <> 'kapanis' AND ${counted}
      AND NOT ${inList(journalLines.accountCode, askedBack)}`);
  return row && !row.open ? minorToDecimal(Math.max(row.held, 0)) : null;
}

interface TakenBack {
  month: string;
  accountCode: string;
  debitTotal: Decimal;
  creditTotal: Decimal;
  /** Goods came back: their VAT is declared all the same, on the other side. */
  isReturned: boolean;
}

/** The accounts with which a month's VAT is netted beside 190 and 191, and those with which it isn't, by their names. */
export interface NettedWith {
  /** What buyers withhold. */
  withheld: readonly string[];
  /** What is asked back on an account beside 190, where most use 136. */
  askedBack: readonly string[];
  /** Of 360, as VAT is. */
  toPay: readonly string[];
  /** Of 360, as another tax is. */
  otherTaxes: readonly string[];
}

const VAT_ACCOUNTS = ['136', '190', '191', '192', '360', '391', '392'];

/** The lines on accounts of VAT, with what is asked back on 136, wherever the books keep it. */
const vatLines = (journalId: string, { askedBack }: NettedWith, ...others: readonly string[]): SQL => sql`(
  SELECT tx_date, voucher_type, voucher_no, account_code, debit_minor, credit_minor, line_class, in_trial_balance,
    iif(${inList(journalLines.accountCode, askedBack)}, '136', main_code) AS main_code
  FROM ${journalLines} WHERE import_id = ${journalId} AND ${inList(mainCode, [...VAT_ACCOUNTS, ...others])}
) AS ${journalLines}`;

/**
 * The VAT accounts of each voucher. A voucher may hold a whole day or month: what its netting moves doesn't come back, so
 * `reckoned_back` and `deducted_back` are what the accounts that take a netting leave unexplained, at least.
 */
const vatVouchers = (journalId: string, nettedWith: NettedWith, counted: SQL): SQL => {
  const { withheld, toPay, otherTaxes } = nettedWith;
  const isWithheld = inList(journalLines.accountCode, withheld);
  const isToPay = inList(journalLines.accountCode, toPay);
  const mayBeToPay = sql`main_code = '360' AND NOT ${inList(journalLines.accountCode, otherTaxes)}`;
  return sql`
    left_over AS MATERIALIZED (
      SELECT month, sum(minor) OVER (ORDER BY month) AS minor, sum(deducted) OVER (ORDER BY month) AS deducted FROM (
        SELECT iif(line_class = 'acilis', '', substr(tx_date, 1, 7)) AS month,
          sum(iif(main_code = '391', credit_minor - debit_minor, 0)) AS minor,
          sum(iif(main_code = '191', debit_minor - credit_minor, 0)) AS deducted
        FROM journal_lines
        WHERE import_id = ${journalId} AND main_code IN ('191', '391') AND line_class <> 'kapanis' GROUP BY 1
      )
    ), posted AS (
      SELECT tx_date, voucher_type, voucher_no, main_code, account_code,
        sum(max(debit_minor, 0)) AS debit, sum(max(credit_minor, 0)) AS credit,
        sum(max(debit_minor, 0) - max(credit_minor, 0)) AS net,
        sum(CASE
          WHEN main_code IN ('391', '190') THEN max(debit_minor, 0) ELSE 0 END - CASE
          WHEN main_code IN ('190', '191', '192', '136') OR ${mayBeToPay} THEN max(credit_minor, 0) ELSE 0 END) AS reckoned,
        sum(CASE
          WHEN main_code IN ('190', '191') OR ${isWithheld} OR ${isToPay} THEN max(credit_minor, 0) ELSE 0 END - CASE
          WHEN main_code IN ('391', '190') OR main_code = '136' AND NOT ${isWithheld} THEN max(debit_minor, 0) ELSE 0 END) AS deducted,
        sum(CASE WHEN main_code = '136' AND NOT ${isWithheld} THEN max(debit_minor, 0) ELSE 0 END) AS asked
      FROM ${vatLines(journalId, nettedWith)}
      WHERE line_class = 'normal' AND ${counted} AND voucher_no IS NOT NULL
      GROUP BY tx_date, voucher_type, voucher_no, main_code, account_code
    ), compared AS (
      SELECT *, sum(net) OVER main AS main_net, sum(debit) OVER main AS main_debit, min(sum(debit) OVER main, sum(credit) OVER main) AS on_both,
        sum(reckoned) OVER voucher
          + min(sum(asked) OVER voucher, sum(iif(main_code = '190', credit, 0)) OVER voucher) AS reckoned_back,
        sum(deducted) OVER voucher AS deducted_back,
        max(main_code = '191' AND debit > 0) OVER voucher AS has_purchases,
        min(main_code) OVER voucher = max(main_code) OVER voucher AS is_alone,
        min(main_code) OVER voucher = '190' AND max(main_code) OVER voucher = '191'
          AND sum(CASE main_code WHEN '191' THEN net ELSE 0 END) OVER voucher > 0 AS is_carried
      FROM posted
      WINDOW voucher AS (PARTITION BY tx_date, voucher_type, voucher_no),
        main AS (PARTITION BY tx_date, voucher_type, voucher_no, main_code)
    )`;
};

const VOUCHER = sql`json_array(tx_date, voucher_type, voucher_no)`;
/** Money, credit cards, and partners who pay for their company. */
const PAID_WITH = ['100', '102', '103', '108', '300', '309', '331', '336'];

/**
 * Some offices never move a month's VAT to 360 but pay it from 391. It is what earlier months left there, and the money is
 * no more than the VAT with its interest: who gives goods back is paid several times as much.
 */
const paidStraight = (journalId: string): SQL => sql`
  debited AS MATERIALIZED (
    SELECT tx_date, voucher_type, voucher_no, main_net FROM compared
    WHERE is_alone AND main_code = '391' AND main_net > 0 AND main_net <= (
      SELECT minor FROM left_over WHERE month < substr(tx_date, 1, 7) ORDER BY month DESC LIMIT 1)
    GROUP BY tx_date, voucher_type, voucher_no
  ), paid AS MATERIALIZED (
    SELECT json_array(debited.tx_date, debited.voucher_type, debited.voucher_no) AS voucher
    FROM ${journalLines} AS lines CROSS JOIN debited
      ON debited.tx_date = lines.tx_date AND debited.voucher_no = lines.voucher_no
        AND debited.voucher_type IS lines.voucher_type
    WHERE lines.import_id = ${journalId} AND lines.main_code IN (SELECT value FROM json_each(${JSON.stringify(PAID_WITH)}))
    GROUP BY 1, main_net HAVING sum(lines.credit_minor - lines.debit_minor) BETWEEN main_net AND 2 * main_net
  )`;

/**
 * Of vouchers that move a tax from one sub-account to another, or what was carried over from 190 to 191, and of those that
 * cancel an invoice: they post VAT on the other side than its invoices do, but unlike a month's netting on none of the
 * accounts that take it (136 what is asked back). Any other voucher posts its difference: of an invoice of which the buyer
 * withholds a part, the VAT that he withholds stands on both sides.
 */
export function takenBack(
  db: Db,
  journalId: string | null | undefined,
  nettedWith: NettedWith,
  counted = OF_PERIOD,
): TakenBack[] {
  if (!journalId) return [];
  const rows = db.all<{
    month: string;
    accountCode: string;
    returned: number;
    debit: number;
    credit: number;
  }>(sql`
    WITH ${vatVouchers(journalId, nettedWith, counted)}, limited AS (
      SELECT *, CASE
        WHEN main_code NOT IN ('191', '391') THEN on_both
        WHEN main_code = '191' THEN max(min(on_both, deducted_back), 0)
        -- Among a whole month's invoices and payments stands what the months before left on 391, netted or not.
        WHEN left_minor > 0 AND main_debit >= left_minor AND has_purchases THEN
          max(min(on_both, reckoned_back - iif(left_deducted = 0, left_minor, 0), main_debit - left_minor), 0)
        ELSE max(min(on_both, reckoned_back), 0) END AS main_back
      FROM (
        SELECT compared.*, left_over.minor AS left_minor, left_over.deducted AS left_deducted
        FROM compared LEFT JOIN left_over
          ON has_purchases AND main_code = '391' AND left_over.month = (SELECT max(month) FROM left_over WHERE month < substr(tx_date, 1, 7))
      )
    ), ${paidStraight(journalId)}, told AS (
      SELECT *, main_net = 0 AND main_back = on_both OR is_carried AS is_moved, CASE
        WHEN main_code NOT IN ('191', '391') THEN 0
        WHEN is_alone AND main_code = '391' AND main_net > 0 AND ${VOUCHER} IN (SELECT voucher FROM paid) THEN 0
        WHEN is_alone AND (main_code = '391') = (main_net > 0) THEN max(CASE main_code WHEN '391' THEN net ELSE -net END, 0)
        ELSE max(min(iif(main_net > 0, credit, debit),
          main_back - sum(iif(main_net > 0, credit, debit)) OVER earlier + iif(main_net > 0, credit, debit)), 0) END AS back
      FROM limited
      -- Most vouchers are plain invoices.
      WHERE main_back > 0 OR main_net = 0 OR is_carried OR is_alone AND (main_code = '391') = (main_net > 0)
      WINDOW earlier AS (PARTITION BY tx_date, voucher_type, voucher_no, main_code ORDER BY account_code)
    )
    SELECT substr(tx_date, 1, 7) AS month, account_code AS accountCode, ${VOUCHER} IN (
        SELECT ${VOUCHER} FROM journal_lines
        WHERE import_id = ${journalId} AND ${inList(mainCode, ['610', ...INVOICED_AHEAD])} AND debit_minor > 0) AS returned,
      sum(CASE WHEN is_moved THEN max(net, 0) ELSE back END) AS debit,
      sum(CASE WHEN is_moved THEN max(-net, 0) ELSE back END) AS credit
    FROM told WHERE CASE WHEN is_moved THEN net <> 0 ELSE back > 0 END
    GROUP BY month, account_code, returned`);
  return rows.map(({ debit, credit, returned, ...account }) => ({
    ...account,
    isReturned: returned === 1,
    debitTotal: minorToDecimal(debit),
    creditTotal: minorToDecimal(credit),
  }));
}

/**
 * What a company that was taken over, or its founder's business, brought along on a tax account: its voucher holds equity and
 * assets, and neither income nor costs. The first one with equity opens the books themselves.
 */
function broughtAlong(
  db: Db,
  journalId: string,
  taxAccount: '190' | '193' | '360',
  counted = OF_PERIOD,
): { month: string; accountCode: string; debit: number; credit: number }[] {
  const ofEquity = sql`import_id = ${journalId} AND main_code BETWEEN '500' AND '599'`;
  return db.all(sql`
    WITH raised AS MATERIALIZED (
      SELECT tx_date, voucher_no FROM journal_lines
      WHERE ${ofEquity} AND credit_minor > 0 AND line_class = 'normal' AND ${counted}
        AND tx_date > (SELECT min(tx_date) FROM journal_lines WHERE ${ofEquity})
    ), taxed AS MATERIALIZED (
      SELECT tx_date, voucher_type, voucher_no, account_code,
        sum(debit_minor) AS debit, sum(credit_minor) AS credit
      FROM journal_lines
      WHERE import_id = ${journalId} AND main_code = ${taxAccount} AND line_class = 'normal'
        AND (tx_date, voucher_no) IN (SELECT tx_date, voucher_no FROM raised)
      GROUP BY tx_date, voucher_type, voucher_no, account_code
    ), brought AS MATERIALIZED (
      SELECT taxed.tx_date, taxed.voucher_type, taxed.voucher_no
      FROM (SELECT DISTINCT tx_date, voucher_type, voucher_no FROM taxed) AS taxed CROSS JOIN journal_lines AS lines
        ON lines.import_id = ${journalId} AND lines.tx_date = taxed.tx_date AND lines.voucher_no = taxed.voucher_no
          AND lines.voucher_type IS taxed.voucher_type
      GROUP BY taxed.tx_date, taxed.voucher_type, taxed.voucher_no
      HAVING max(lines.main_code) < '6'
        AND sum(iif(lines.main_code >= '5', credit_minor - debit_minor, 0)) > 0
        AND sum(iif(lines.main_code < '3', debit_minor - credit_minor, 0)) > 0
        -- New capital may stand beside a month's netting, which clears the accounts that a takeover would fill.
        AND max(CASE lines.main_code WHEN '191' THEN credit_minor WHEN '391' THEN debit_minor ELSE 0 END) <= 0
    )
    SELECT substr(taxed.tx_date, 1, 7) AS month, account_code AS accountCode, sum(debit) AS debit, sum(credit) AS credit
    FROM taxed JOIN brought ON brought.tx_date = taxed.tx_date AND brought.voucher_no = taxed.voucher_no
      AND brought.voucher_type IS taxed.voucher_type
    GROUP BY month, account_code`);
}

/** What a company that was taken over had withheld from others, and others from it: its own returns declare both. */
export const taxesTakenOver = (db: Db, journalId: string | null | undefined): TakenBack[] =>
  (['360', '193'] as const)
    .flatMap((account) => (journalId ? broughtAlong(db, journalId, account) : []))
    .map(({ debit, credit, ...account }) => ({
      ...account,
      debitTotal: minorToDecimal(debit),
      creditTotal: minorToDecimal(credit),
      isReturned: false,
    }));

/** By account, what had been withheld from such a company: its own last return deducts it. */
export const withheldTakenOver = (db: Db, journalId: string, counted: SQL): Map<string, number> =>
  new Map(
    Array.from(
      Map.groupBy(broughtAlong(db, journalId, '193', counted), ({ accountCode }) => accountCode),
      ([accountCode, months]) => [accountCode, months.reduce((sum, { debit }) => sum + debit, 0)],
    ),
  );

/** The VAT that such a company had carried on is deducted here (KDVK art. 17/4-c). */
export const carriedVatTakenOver = (
  db: Db,
  journalId: string,
  counted = OF_PERIOD,
): { month: string; minor: number }[] =>
  broughtAlong(db, journalId, '190', counted).map(({ month, debit, credit }) => ({
    month,
    minor: debit - credit,
  }));

/**
 * Withheld tax of wages, rents and fees that were booked again: the voucher takes back the cost or what was owed to the
 * payee. Whoever pays the tax credits neither.
 */
export function withheldTakenBack(db: Db, journalId: string | null | undefined): TakenBack[] {
  if (!journalId) return [];
  const rows = db.all<{ month: string; accountCode: string; minor: number }>(sql`
    WITH debited AS MATERIALIZED (
      SELECT tx_date, voucher_type, voucher_no, account_code,
        sum(max(debit_minor, 0) - max(credit_minor, 0)) AS net
      FROM journal_lines
      WHERE import_id = ${journalId} AND main_code = '360' AND line_class = 'normal' AND in_trial_balance
        AND voucher_no IS NOT NULL
      GROUP BY tx_date, voucher_type, voucher_no, account_code HAVING net > 0
    ), paid AS (
      SELECT tx_date, voucher_type, voucher_no, sum(credit_minor - debit_minor) AS back
      FROM journal_lines
      WHERE import_id = ${journalId} AND ${inList(mainCode, PAID_TO_OTHERS)} AND line_class = 'normal' AND in_trial_balance
        AND (tx_date, voucher_no) IN (SELECT tx_date, voucher_no FROM debited)
      GROUP BY tx_date, voucher_type, voucher_no
    )
    SELECT substr(tx_date, 1, 7) AS month, account_code AS accountCode, sum(net) AS minor
    FROM (SELECT *, sum(net) OVER (PARTITION BY tx_date, voucher_type, voucher_no) AS tax FROM debited) AS voucher
    WHERE tax <= (SELECT back FROM paid WHERE paid.tx_date = voucher.tx_date AND paid.voucher_no = voucher.voucher_no
      AND paid.voucher_type IS voucher.voucher_type)
    GROUP BY month, account_code`);
  return rows.map(({ minor, ...account }) => {
    const amount = minorToDecimal(minor);
    return { ...account, debitTotal: amount, creditTotal: amount, isReturned: false };
  });
}

/**
 * Returned sales in vouchers that took back VAT on 391, and discounts on invoices, of which no VAT was reckoned on it; where
 * 191 was debited, it is deducted instead.
 */
export function returnedSales(db: Db, journalId: string, nettedWith: NettedWith): Decimal {
  const row = db.get<{ minor: number }>(sql`
    WITH ${vatVouchers(journalId, nettedWith, OF_PERIOD)}, reckoned AS (
      SELECT tx_date, voucher_type, voucher_no, max(is_alone OR reckoned_back > 0) AS is_back
      FROM compared GROUP BY tx_date, voucher_type, voucher_no HAVING max(main_code = '391')
    )
    SELECT coalesce(sum(lines.debit_minor - lines.credit_minor), 0) AS minor
    FROM ${journalLines} AS lines JOIN reckoned
      ON reckoned.tx_date = lines.tx_date AND reckoned.voucher_no = lines.voucher_no
        AND reckoned.voucher_type IS lines.voucher_type AND (is_back OR lines.main_code <> '610')
    WHERE lines.import_id = ${journalId} AND lines.main_code IN ('610', '611', '612')
      AND lines.line_class = 'normal' AND lines.in_trial_balance`);
  return minorToDecimal(row?.minor ?? 0);
}

/**
 * The months in which a voucher for a whole day or month may hold VAT that came back, which nothing tells from its netting:
 * accounts of 360 whose names tell no tax took VAT to pay and withheld tax alike. A netting posts each account once; a sale
 * is debited only when it is cancelled.
 */
export function monthsHidingTakenBack(
  db: Db,
  journalId: string,
  { toPay, otherTaxes }: NettedWith,
  counted = OF_PERIOD,
): string[] {
  const isNamed = inList(journalLines.accountCode, [...toPay, ...otherTaxes]);
  const rows = db.all<{ month: string }>(sql`
    WITH taxed AS MATERIALIZED (
      SELECT tx_date, voucher_type, voucher_no, count(*) AS taxes
      FROM journal_lines
      WHERE import_id = ${journalId} AND main_code = '360' AND credit_minor > 0 AND NOT ${isNamed}
        AND line_class = 'normal' AND ${counted} AND voucher_no IS NOT NULL
      GROUP BY tx_date, voucher_type, voucher_no
    ), posted AS (
      SELECT taxed.*, lines.main_code, sum(lines.debit_minor > 0) AS debits, sum(lines.credit_minor > 0) AS credits
      FROM ${journalLines} AS lines CROSS JOIN taxed
        ON taxed.tx_date = lines.tx_date AND taxed.voucher_no = lines.voucher_no
          AND taxed.voucher_type IS lines.voucher_type
      WHERE lines.import_id = ${journalId} AND lines.main_code IN ('190', '191', '391', '600', '601', '602', '610')
        AND lines.line_class = 'normal'
      GROUP BY taxed.tx_date, taxed.voucher_type, taxed.voucher_no, lines.account_code
    ), vouchers AS (
      SELECT substr(tx_date, 1, 7) AS month, max(main_code = '391' AND debits > 0) AND (max(main_code >= '600' AND debits > 0)
          OR max(main_code = '391' AND debits > 1) AND max(main_code = '391' AND credits > 0)) AS is_sale_back,
        max(main_code = '191' AND credits > 1) AND max(main_code = '191' AND debits > 0) AS is_purchase_back,
        -- The only tax beside deducted VAT is what is left of it to pay.
        taxes = 1 AND max(main_code = '191' AND credits > 0) AND NOT max(main_code = '190' AND debits > 0) AS is_told
      FROM posted GROUP BY tx_date, voucher_type, voucher_no
    )
    SELECT DISTINCT month FROM vouchers WHERE is_purchase_back OR is_sale_back AND NOT is_told`);
  return rows.map(({ month }) => month);
}

/** What each month's vouchers reckoned and deducted, by month. */
export function vatOfMonths(
  db: Db,
  journalId: string,
  nettedWith: NettedWith,
  counted = OF_PERIOD,
): Map<string, ParsedMizanLine[]> {
  const back = Map.groupBy(
    takenBack(db, journalId, nettedWith, counted),
    ({ month, accountCode }) => month + accountCode.slice(0, 3),
  );
  const rows = db.all<{ month: string; mainCode: string; debit: number; credit: number }>(sql`
    SELECT substr(tx_date, 1, 7) AS month, iif(main_code = '191', '191', '391') AS mainCode,
      sum(iif(main_code IN ('191', '391'), debit_minor, 0)) AS debit,
      sum(iif(main_code IN ('191', '391'), credit_minor, -debit_minor)) AS credit
    FROM ${journalLines}
    WHERE import_id = ${journalId} AND line_class = 'normal' AND ${counted}
      AND (main_code IN ('191', '391') OR ${inList(journalLines.accountCode, nettedWith.withheld)})
    GROUP BY 1, 2 ORDER BY 1, 2`);
  const lines = rows.map(({ month, mainCode, debit, credit }, index) => {
    const own = back.get(month + mainCode) ?? [];
    const line: ParsedMizanLine = {
      rowNo: index + 1,
      accountCode: mainCode,
      accountName: tekduzenAccount(mainCode)?.name ?? '',
      debitTotal: minorToDecimal(debit).minus(sumOf(own, ({ debitTotal }) => debitTotal)),
      creditTotal: minorToDecimal(credit).minus(sumOf(own, ({ creditTotal }) => creditTotal)),
      debitBalance: ZERO,
      creditBalance: ZERO,
    };
    return { month, line };
  });
  return new Map(
    [...Map.groupBy(lines, ({ month }) => month)].map(([month, own]) => [month, own.map(({ line }) => line)]),
  );
}

/**
 * VAT arises with the invoice: school fees or subscriptions for months to come wait on 380 and 480, progress payments for
 * works over several years on 350 to 358, and become sales later without any. What the period invoiced ahead, less what it
 * earned of that.
 */
export function invoicedAhead(db: Db, journalId: string): Decimal {
  const row = db.get<{ minor: number }>(sql`
    WITH vouchers AS (
      SELECT sum(CASE WHEN ${inList(mainCode, INVOICED_AHEAD)} THEN credit_minor - debit_minor ELSE 0 END) AS waiting,
        sum(CASE WHEN main_code IN ('600', '601') THEN credit_minor - debit_minor ELSE 0 END) AS sold,
        sum(CASE WHEN main_code = '391' THEN credit_minor - debit_minor ELSE 0 END) AS vat
      FROM ${journalLines}
      WHERE import_id = ${journalId} AND ${inList(mainCode, [...INVOICED_AHEAD, '391', '600', '601'])}
        AND line_class = 'normal' AND in_trial_balance AND voucher_no IS NOT NULL
      GROUP BY tx_date, voucher_type, voucher_no
    )
    SELECT coalesce(sum(CASE
      WHEN vat > 0 THEN max(waiting, 0)
      WHEN vat = 0 AND waiting < 0 AND sold > 0 THEN max(waiting, -sold)
      ELSE 0 END), 0) AS minor FROM vouchers`);
  return minorToDecimal(row?.minor ?? 0);
}

/**
 * What each month moved from the VAT that it carries to what is asked back, or straight to other debts and money, and what
 * of that came back to be carried since it was refused or given up, or came with a company that was taken over. Back on 191, it is among what the month deducts. The
 * account of 360 that holds VAT is the one with which months are netted.
 */
export function refundsOfMonths(
  db: Db,
  journalId: string,
  nettedWith: NettedWith,
  counted = OF_PERIOD,
): Map<string, Refunds> {
  const rows = db.all<{ month: string; refunded: number; refused: number }>(sql`
    WITH posted AS (
      SELECT tx_date, voucher_type, voucher_no, main_code, account_code, debit_minor - credit_minor AS net, credit_minor,
        max(main_code IN ('191', '192', '391', '392', '500')) OVER voucher AS is_other
      FROM ${vatLines(journalId, nettedWith, '500')}
      WHERE line_class = 'normal' AND ${counted} AND voucher_no IS NOT NULL
        AND NOT ${inList(journalLines.accountCode, nettedWith.withheld)}
      WINDOW voucher AS (PARTITION BY tx_date, voucher_type, voucher_no)
    ), vat_to_pay AS (SELECT DISTINCT account_code FROM posted WHERE main_code = '360' AND is_other)
    SELECT substr(tx_date, 1, 7) AS month,
      sum(CASE WHEN is_straight THEN max(given, 0) ELSE max(min(asked, credited), 0) END) AS refunded,
      sum(CASE WHEN is_netting THEN 0 ELSE max(min(-asked, -given), 0) END) AS refused
    FROM (
      SELECT tx_date,
        sum(CASE main_code WHEN '136' THEN net ELSE 0 END) AS asked,
        sum(CASE WHEN main_code IN ('190', '191') THEN -net ELSE 0 END) AS given,
        sum(CASE main_code WHEN '190' THEN -net WHEN '191' THEN credit_minor ELSE 0 END) AS credited,
        max(main_code = '191') AS is_netting,
        NOT max(is_other OR main_code = '136'
          OR main_code = '360' AND account_code IN (SELECT account_code FROM vat_to_pay)) AS is_straight
      FROM posted GROUP BY tx_date, voucher_type, voucher_no
    )
    GROUP BY month`);
  const takenOver = carriedVatTakenOver(db, journalId, counted);
  return new Map(
    rows.map(({ month, refunded, refused }) => {
      const came = takenOver.filter((account) => account.month === month);
      const back = came.reduce((sum, { minor }) => sum + minor, refused);
      return [month, { refunded: minorToDecimal(refunded), refused: minorToDecimal(back) }];
    }),
  );
}
