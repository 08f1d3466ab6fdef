// With what a year's memo accounts began.
import { canonicalCode } from '#shared/analiz/accounts/account-code.ts';
import type { ParsedMizanLine } from '#shared/analiz/tablolar/lines/parsed-mizan.ts';
import { debitNetOf, linesUnder } from '#shared/analiz/tablolar/lines/sums.ts';
import { holdsTurnoversAlone } from '#shared/analiz/tablolar/lines/turnovers-alone.ts';
import { parentCodesOf } from '#shared/belge/taninma/mizan/leaf-selection.ts';
import type { Steps } from '#shared/data/steps.ts';
import { type Decimal, ZERO } from '#shared/money/decimal.ts';
import { formatTRY } from '#shared/text/display.ts';
import { carriedOnMemos, MEMO_CLASS } from '#shared/vergi/carried-memos.ts';
import { topla } from '#shared/vergi/hesap/arithmetic.ts';
import { isMemoKkeg } from '#shared/vergi/kkeg.ts';
import type { Db } from '../../db/connection.ts';
import { findOpeningRun } from '../../db/stores/analiz/related-runs.ts';
import { hasMovementTotals, linesOfAccounts } from '../../db/stores/analiz/trial-balance-lines.ts';
import { linesWithMovements } from '../../db/stores/analiz/trial-balance-steps.ts';
import { mainAccountLines } from '../../db/stores/analiz/trial-balance-sums.ts';
import type { TrialBalanceRow } from '../../db/stores/analiz/trial-balances.ts';
import { periodLedgers } from '../../db/stores/belge/current-ledger.ts';
import { journalOpening, lacksOpening, openingOfYear } from '../../db/stores/belge/journal-opening.ts';
import { hasLedgerEntries } from '../../db/stores/belge/ledger-entries.ts';
import { ledgerOpeningInSteps } from '../../db/stores/belge/ledger-opening.ts';
import { companyYears } from '../../db/stores/sirket/fiscal-years.ts';
import { getFiscalPeriod } from '../../db/stores/sirket/periods.ts';

/**
 * Lines whose debit net is what each account began the year with. With neither mark set,
 * carriedMemos gives its result without a doubt; each mark selects its own warning text.
 */
interface Opening {
  lines: readonly ParsedMizanLine[];
  /** The year before closed with it; whether the accounts were evened out afterwards nothing tells. */
  isSupposed?: true;
  /** Nothing tells of the year before. */
  isUnknown?: true;
}

const MAY_HOLD_EARLIER =
  'Kanunen kabul edilmeyen giderlerin nazım hesabı önceki yıldan devreden tutarı da içeriyorsa onu düşün; önceki yılın mizanını ya da açılış fişi olan bir muavin yüklerseniz program ayırır.';
const NOTHING: Opening = { lines: [] };
/**
 * Capital is the probe for openings printed apart from the turnovers. With a credit balance of
 * 1,000 and no turnover its net is -1,000 and its movement 0, so the totals leave the opening out;
 * with a credit total of 1,000 both are -1,000 and the totals already include it.
 */
const CAPITAL = ['50'];

const movementOf = ({ debitTotal = ZERO, creditTotal = ZERO }: ParsedMizanLine): Decimal =>
  debitTotal.minus(creditTotal);

const memosOf = (db: Db, trialBalanceId: string): ParsedMizanLine[] => {
  const lines = linesWithMovements(linesOfAccounts(db, trialBalanceId, [MEMO_CLASS]));
  // An account and its sub-account may both be printed; keeping the parent would count the same
  // amount twice.
  const parents = parentCodesOf(lines);
  return lines.filter(({ accountCode }) => !parents.has(accountCode.trim()));
};

/**
 * Asks the sources in turn and stops at the first that answers: the booked opening, the ledger's
 * opening voucher, the trial balance's own opening columns, then the closing balance of the year
 * before. Only that last one is a supposition, so asking it earlier would cast doubt on amounts
 * that the books prove.
 */
function* openingOf(db: Db, mizan: TrialBalanceRow): Steps<Opening> {
  const period = getFiscalPeriod(db, mizan.periodId);
  if (!period || lacksOpening(db, mizan)) return NOTHING;
  const { beganOn, fiscalYearOf } = companyYears(db, mizan.companyId);
  const { startDate } = fiscalYearOf(period);
  const booked =
    startDate === period.startDate
      ? journalOpening(db, mizan)
      : openingOfYear(db, mizan, [startDate, period.startDate]);
  // An empty list is truthy and ends the search here too, unlike the voucher below, which must
  // have lines.
  if (booked) return { lines: booked };
  const voucher = yield* ledgerOpeningInSteps(db, period, startDate);
  const holdsMemos = () =>
    periodLedgers(db, mizan.companyId, period.id).some(({ batch }) =>
      hasLedgerEntries(db, batch.id, [MEMO_CLASS]),
    );
  // A voucher answers for the memo accounts only if the period's ledgers have entries of that
  // class; otherwise its silence about them would pass for an opening of zero.
  if (voucher.length && holdsMemos()) return { lines: voucher };
  const own = mainAccountLines(db, mizan.id);
  // Some print the openings in columns of their own, beside the turnovers since.
  const isApart =
    startDate === period.startDate &&
    hasMovementTotals(db, mizan) &&
    linesUnder(own, CAPITAL).some((line) => !debitNetOf(line).equals(movementOf(line)));
  // Opening is the net less the movement: a net of 120 with debits of 50 and no credits gives 70.
  // The signed difference goes into the debit side alone.
  if (isApart)
    return {
      lines: memosOf(db, mizan.id).map((line) => ({
        ...line,
        debitBalance: debitNetOf(line).minus(movementOf(line)),
        creditBalance: ZERO,
      })),
    };
  const before = findOpeningRun(db, period)?.run.trialBalanceId;
  // A company that began on or after the fiscal year's first day has no earlier year to carry
  // from. If it began before, or its beginning isn't known, the question stays open.
  if (!before) return beganOn && beganOn >= startDate ? NOTHING : { lines: [], isUnknown: true };
  return holdsTurnoversAlone(own, mainAccountLines(db, before))
    ? NOTHING
    : { lines: memosOf(db, before), isSupposed: true };
}

interface Balance {
  kod: string;
  ad: string;
  net: Decimal;
  alacak: Decimal;
}

export interface CarriedMemos {
  /** What of an account's balance comes from the year before. */
  on: (code: string) => Decimal;
  total: Decimal;
  /** Where the books don't prove it. */
  doubt: string | null;
}

/**
 * Of the memo accounts for what may not be deducted, among accounts without others below them; null where none has anything
 * from the year before.
 */
export function* carriedMemos(
  db: Db,
  mizan: TrialBalanceRow | undefined,
  accounts: readonly Balance[],
): Steps<CarriedMemos | null> {
  const memos = accounts.filter(({ kod, ad, net }) => net.gt(0) && isMemoKkeg(kod, ad));
  if (!mizan || !memos.length) return null;
  const { lines, isSupposed, isUnknown } = yield* openingOf(db, mizan);
  const carried = carriedOnMemos(
    memos.map(({ kod, net, alacak }) => ({ code: canonicalCode(kod), net, credit: alacak })),
    lines.map((line) => ({ code: canonicalCode(line.accountCode), net: debitNetOf(line) })),
  );
  // No match normally means null, but with an unknown year before a result still goes out, so that
  // its warning reaches the user.
  if (!carried.size && !isUnknown) return null;
  const total = topla([...carried.values()]);
  return {
    // Codes are brought to the same form here as in both lists above, so the caller's spelling
    // doesn't matter; an account without a carry-over gives zero.
    on: (code) => carried.get(canonicalCode(code)) ?? ZERO,
    total,
    doubt: isSupposed
      ? `Önceki yılın kapanış mizanındaki ${formatTRY(total)} devir sayılıp düşüldü; nazım hesaplar yıl sonunda kapatıldıysa bu tutarı ekleyin.`
      : isUnknown
        ? MAY_HOLD_EARLIER
        : null,
  };
}

/** Of all memo accounts of a trial balance. */
export const carriedMemosIn = (db: Db, mizan: TrialBalanceRow | undefined): Steps<CarriedMemos | null> =>
  carriedMemos(
    db,
    mizan,
    (mizan ? memosOf(db, mizan.id) : []).map((line) => ({
      kod: line.accountCode.trim(),
      ad: line.accountName,
      net: debitNetOf(line),
      alacak: line.creditTotal ?? ZERO,
    })),
  );
