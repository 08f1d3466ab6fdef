// What was paid too much and neither came back since nor paid other taxes.
import { foldText } from '#shared/text/folding.ts';
import type { Db } from '../../../../connection.ts';
import type { LedgerSum } from '../../../belge/taxes-paid.ts';
import type { Deadline } from '../../asked-deadlines.ts';
import { OFFSET, type Overpaid, stillOverpaid, type TaxCredit, taxCredits } from '../../overpaid-returned.ts';
import type { OfficeWork } from '../asked/returns.ts';
import type { TaxState } from './tax-state.ts';

interface StateOfDeadline extends TaxState {
  deadline: Deadline;
  title: string;
}

/**
 * A payment without a settlement day gives '', which sorts before any date, so the last entry is
 * the latest known day.
 */
const daysOf = ({ payments }: TaxState) => payments.map(({ item }) => item.settledOn ?? '').sort();
const dutiesIn = ({ slipMinor, toPayMinor }: TaxState) => (slipMinor ?? 0) - (toPayMinor ?? 0);

/**
 * The slip's duties may have been offset along with the tax, so the credit is a range: an offset
 * of 1000 with duties of 50 gives a minor of 1050 and a leastMinor of 1000. The empty array lets
 * flatMap drop states without an offset.
 */
const offsetBy = (state: StateOfDeadline): TaxCredit | [] =>
  state.offsetMinor
    ? {
        id: state.deadline.id,
        on: daysOf(state).at(-1) ?? '',
        text: foldText(state.payments.map(({ item }) => item.note ?? '').join(' ')),
        minor: state.offsetMinor + dutiesIn(state),
        leastMinor: state.offsetMinor,
      }
    : [];

function tooMuchIn(state: StateOfDeadline): (Overpaid & { deadline: Deadline }) | [] {
  const { deadline, title, payments, movedOn } = state;
  const minor = state.overpaidMinor + state.paidTwiceMinor + state.paidBeyondMinor;
  if (!minor) return [];
  return {
    deadline,
    on: daysOf(state).at(-1) ?? movedOn ?? '',
    title,
    minor,
    dutiesMinor: dutiesIn(state),
    payments: payments.map(({ item }) => item.id),
  };
}

/** By their deadlines, of all states that a company has. */
export function stillTooMuch(
  db: Db,
  companyId: string,
  states: readonly StateOfDeadline[],
  sent: readonly OfficeWork[],
  refundsInLedger: () => readonly LedgerSum[],
): ReadonlyMap<Deadline, number> {
  const tooMuch = states.flatMap(tooMuchIn);
  // The earliest day of an overpayment; '' where nothing was overpaid or one of them has no day,
  // since '' sorts first.
  const [first = ''] = tooMuch.map(({ on }) => on).sort();
  // The office's works count only for this company, with a day and a sum paid, and where their
  // evidence speaks of an offset.
  const inOffice = sent.flatMap((work): TaxCredit | [] => {
    const text = foldText(work.evidenceRef ?? '');
    return work.companyId === companyId && work.paidOn && work.paidMinor && OFFSET.test(text)
      ? { id: work.id, on: work.paidOn, text, minor: work.paidMinor }
      : [];
  });
  const credits = [...taxCredits(db, companyId, first), ...states.flatMap(offsetBy), ...inOffice];
  // A ledger mostly tells of the same money.
  const refunds = tooMuch.length ? refundsInLedger() : [];
  // Compared by sum alone, also with refunds pushed earlier in this loop: two ledger refunds of
  // 500 add one credit at most.
  for (const { text, ...refund } of refunds)
    if (!credits.some(({ minor }) => minor === refund.minor))
      credits.push({ ...refund, text: foldText(text) });
  // Keyed by the deadline objects themselves, so a lookup needs the same object that came in with
  // the states.
  return new Map([...stillOverpaid(tooMuch, credits)].map(([{ deadline }, minor]) => [deadline, minor]));
}
