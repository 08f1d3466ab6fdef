// What the support lines of a KOSGEB file mean for the company's cash.
import { type BookedItem, dayBooked } from '../../nakit/records/booked.ts';
import type { CashflowKind } from '../../nakit/records/statuses.ts';
import type { CashEntry, CashPlan } from '../dosya/payments.ts';
import { KOS_FAILED_STAGES, type KosStage, type KosSupportState } from './codes.ts';

export interface PlannedFile {
  stage: KosStage;
  decisionRef: string | null;
  /** The file's credits that their bank has refused. */
  refusedCredits: ReadonlySet<string>;
}

/** A support for a credit that the bank doesn't give never comes. */
export const isWithoutCredit = (
  { refusedCredits }: Pick<PlannedFile, 'refusedCredits'>,
  { creditId, state }: { creditId: string | null; state: KosSupportState },
): boolean => state === 'beklenen' && creditId !== null && refusedCredits.has(creditId);

type Movement = Pick<PlannedLine, 'state' | 'returnsLineId'>;

export interface PlannedLine {
  id: string;
  element: string;
  state: KosSupportState;
  officialAmountMinor: number | null;
  paidMinor: number | null;
  dueOn: string | null;
  cashflowItemId: string | null;
  creditId: string | null;
  returnsLineId: string | null;
}

/** A refund goes out; everything else comes in. */
export const movementOf = ({ state, returnsLineId }: Movement): CashflowKind =>
  returnsLineId || state === 'iade_edilecek' || state === 'iade_edildi' ? 'odeme' : 'tahsilat';

/** Its application or its credit was refused, or the support ended: no more money comes of the line. */
export const comesNoMore = (
  file: Pick<PlannedFile, 'stage' | 'refusedCredits'>,
  line: Movement & Pick<PlannedLine, 'creditId'>,
): boolean =>
  movementOf(line) === 'tahsilat' && (KOS_FAILED_STAGES.includes(file.stage) || isWithoutCredit(file, line));

type Granted = Pick<PlannedLine, 'officialAmountMinor' | 'paidMinor'>;

const restOf = ({ officialAmountMinor, paidMinor }: Granted): number | null =>
  officialAmountMinor === null ? null : Math.max(0, officialAmountMinor - (paidMinor ?? 0));

/** What a line has moved once the money of its item of the cash plan has moved, too. */
const receivedWith = ({ officialAmountMinor, paidMinor }: Granted, amountMinor: number): number =>
  paidMinor === null
    ? amountMinor
    : Math.max(paidMinor, Math.min(paidMinor + amountMinor, officialAmountMinor ?? Number.MAX_SAFE_INTEGER));

/** What the cash plan should hold for a line that is still to move money, or why it holds nothing. */
export function plannedMoney(file: PlannedFile, line: PlannedLine): CashEntry | string {
  const { id, element, officialAmountMinor, paidMinor, dueOn } = line;
  const kind = movementOf(line);
  const isRefund = kind === 'odeme';
  // A support that goes back does so as it was paid; of all others only the rest is still to come or to go.
  const isReturned = isRefund && !line.returnsLineId;
  const amountMinor = isReturned ? (paidMinor ?? officialAmountMinor) : restOf(line);
  if (!isRefund && KOS_FAILED_STAGES.includes(file.stage))
    return 'Başvuru reddedildiği ya da destek sonlandırıldığı için tahsilat nakit planına alınmadı.';
  if (!isRefund && isWithoutCredit(file, line))
    return 'Banka krediyi reddettiği için krediye bağlı destek nakit planına alınmadı.';
  if (!isReturned && amountMinor === 0 && paidMinor)
    return 'Tutarın tamamı ödenmiş; satırın durumunu "Ödendi" yapın.';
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
type Booked = LineMoney & Pick<PlannedLine, 'returnsLineId'>;

/** What an open line says of its money while its item of the cash plan is booked. */
export function bookedLine(line: Booked & Granted, item: BookedItem | undefined): LineMoney | null {
  if (!item || !isOpenLine(line) || item.kind !== movementOf(line)) return null;
  const paidOn = dayBooked(item);
  if (line.returnsLineId)
    return { state: 'iade_edildi', paidMinor: receivedWith(line, item.amountMinor), paidOn };
  return item.kind === 'odeme'
    ? { state: 'iade_edildi', paidMinor: line.paidMinor ?? item.amountMinor, paidOn }
    : { state: 'odendi', paidMinor: receivedWith(line, item.amountMinor), paidOn };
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
