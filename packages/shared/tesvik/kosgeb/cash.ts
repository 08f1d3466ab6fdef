// What the support lines of a KOSGEB file mean for the company's cash.
import { type BookedItem, dayBooked } from '../../nakit/records/booked.ts';
import type { CashflowKind } from '../../nakit/records/statuses.ts';
import type { CashEntry, CashPlan } from '../dosya/payments.ts';
import { KOS_FAILED_STAGES, type KosStage, type KosSupportState } from './codes.ts';

export interface PlannedFile {
  stage: KosStage;
  decisionRef: string | null;
}

export interface PlannedLine {
  id: string;
  element: string;
  state: KosSupportState;
  officialAmountMinor: number | null;
  paidMinor: number | null;
  dueOn: string | null;
  cashflowItemId: string | null;
}

/** A refund goes out; everything else comes in. */
export const movementOf = ({ state }: { state: KosSupportState }): CashflowKind =>
  state === 'iade_edilecek' || state === 'iade_edildi' ? 'odeme' : 'tahsilat';

/** What the cash plan should hold for a line that is still to move money, or why it holds nothing. */
export function plannedMoney(file: PlannedFile, line: PlannedLine): CashEntry | string {
  const { id, element, officialAmountMinor, paidMinor, dueOn } = line;
  const kind = movementOf(line);
  const isRefund = kind === 'odeme';
  // What was paid has to go back, whatever the decision had granted.
  const amountMinor = isRefund ? (paidMinor ?? officialAmountMinor) : officialAmountMinor;
  if (!isRefund && KOS_FAILED_STAGES.includes(file.stage))
    return 'Başvuru reddedildiği ya da destek sonlandırıldığı için tahsilat nakit planına alınmadı.';
  if (amountMinor === null || amountMinor <= 0) return 'Tutar girilmemiş; nakit planına alınmadı.';
  if (!dueOn) return 'Beklenen tarih girilmemiş; nakit planına alınmadı.';
  return {
    paymentId: id,
    kind,
    dueOn,
    amountMinor,
    probability: isRefund || file.decisionRef ? 'kesin' : 'olasi',
    title: `KOSGEB · ${element}`,
  };
}

const SETTLED: readonly KosSupportState[] = ['odendi', 'iade_edildi', 'iptal'];
export const isOpenLine = ({ state }: { state: KosSupportState }): boolean => !SETTLED.includes(state);

type LineMoney = Pick<PlannedLine, 'state' | 'paidMinor'> & { paidOn: string | null };

/** What an open line says of its money while its item of the cash plan is booked. */
export function bookedLine(line: LineMoney, item: BookedItem | undefined): LineMoney | null {
  if (!item || !isOpenLine(line) || item.kind !== movementOf(line)) return null;
  const paidMinor = line.paidMinor ?? item.amountMinor;
  return { state: item.kind === 'odeme' ? 'iade_edildi' : 'odendi', paidMinor, paidOn: dayBooked(item) };
}

/** The open lines as items of a cash plan, and why others are none. */
export function planSupportLines(file: PlannedFile, lines: readonly PlannedLine[]): CashPlan {
  const plan: CashPlan = { entries: [], skipped: [] };
  for (const line of lines.filter(isOpenLine)) {
    const entry = line.cashflowItemId
      ? 'Bu satır zaten nakit planına bağlı; çift kayıt oluşturulmaz.'
      : plannedMoney(file, line);
    if (typeof entry === 'string')
      plan.skipped.push({ paymentId: line.id, reason: `${line.element}: ${entry}` });
    else plan.entries.push(entry);
  }
  return plan;
}
