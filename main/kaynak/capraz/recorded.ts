// What the program's own screens hold of each item, in lira.
import type { RecordedSide } from '#engine/kaynak/cross-check.ts';
import type { ModuleId } from '#shared/access/modules.ts';
import { sectionAccess } from '#shared/access/section-access.ts';
import type { Steps } from '#shared/data/steps.ts';
import type { CaprazComparisonKey, CrossCheckCodes } from '#shared/kaynak/capraz/items.ts';
import { loadRiskData } from '../../banka/risk/risk-data.ts';
import type { HandlerContext } from '../../router/context.ts';
import { noteNeed } from '../../users/noted-needs.ts';
import { ledgerSide, movedSince } from './ledger-sides.ts';
import { balancesSide, chequesSide, findeksSide, loansSide } from './record-sides.ts';
import { none } from './side-figures.ts';

/**
 * Names one company, one period and two days that are kept apart: `asOf` picks the program's
 * records, while `ledgerTo` bounds the vouchers behind receivables and payables.
 */
interface Scope {
  companyId: string;
  periodId: string;
  asOf: string;
  /** The day up to which the trial balance holds vouchers. */
  ledgerTo: string;
  codes: CrossCheckCodes;
}

/**
 * Runs as a generator because the ledger reads come in steps. The record sides are plain calls
 * that share one risk load, so bank, cash and loan sides speak of the same day and company.
 */
export function* recordedSides(
  { db, user, now }: HandlerContext,
  { companyId, periodId, asOf, ledgerTo, codes }: Scope,
): Steps<Record<CaprazComparisonKey, RecordedSide>> {
  const records = { db, companyId, asOf };
  const books = { db, companyId, periodId };
  const risk = loadRiskData(db, [companyId], asOf);

  // Checks access before `read` runs. A barred user gets an empty figure whose note is the reason,
  // not a zero that would look like a real balance.
  function within(module: ModuleId, read: () => RecordedSide): RecordedSide {
    const { reason } = sectionAccess(user, module);
    if (reason) return { figure: none(reason) };
    const side = read();
    // A side without a value has shown nothing of the module, so no need is noted for it.
    if (side.figure.value !== null) noteNeed(module);
    return side;
  }
  function* ledger(prefixes: readonly string[], sign: 1 | -1): Steps<RecordedSide> {
    const { reason } = sectionAccess(user, 'analiz');
    return reason ? { figure: none(reason) } : yield* ledgerSide(books, ledgerTo, prefixes, sign);
  }

  // Both movements are worked out before the object is built, since the callbacks given to
  // `within` are ordinary functions and can't `yield*`.
  const bankMoved = yield* movedSince(books, asOf, codes.bank, true);
  const cashMoved = yield* movedSince(books, asOf, codes.cash, false);
  return {
    bank: within('nakit', () => balancesSide(records, risk.labeler, true, bankMoved)),
    cash: within('nakit', () => balancesSide(records, risk.labeler, false, cashMoved)),
    chequesReceived: within('nakit', () => chequesSide(records, 'alinan', 'Alınan Çekler')),
    chequesIssued: within('nakit', () => chequesSide(records, 'yazilan', 'Yazılan Çekler')),
    loansTotal: within('banka', () => loansSide(risk, asOf, now)),
    loansFindeks: within('banka', () => findeksSide(risk, companyId, asOf)),
    receivables: yield* ledger(codes.receivables, 1),
    payables: yield* ledger(codes.payables, -1),
  };
}
