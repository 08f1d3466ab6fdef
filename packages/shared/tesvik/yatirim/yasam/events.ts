/*
 * Describes the recorded events of a certificate and derives from them how far a stage has come.
 * officialStage reads the approval flag of each event, and evidenceOf turns the same events into
 * the lines that support the result. The flag is taken as given and is not checked against the
 * number and date here.
 */
import type { Decimal } from '../../../money/decimal.ts';
import { formatDateTR } from '../../../text/dates.ts';
import { LIFECYCLE_EVENT_LABELS, type LifecycleEventKind } from './event-kinds.ts';

export interface LifecycleEvent {
  id: string;
  kind: LifecycleEventKind;
  eventDate: string;
  officialRef: string | null;
  officialDate: string | null;
  /** An official event with the number and the date of its approval. */
  officialConfirmed: boolean;
  /** The item of the E-TUYS list that is ready. */
  itemCode: string | null;
  amount: Decimal | null;
  counterparty: string | null;
}

export const STAGE_STATUSES = ['tamam', 'suruyor', 'onay_bekliyor', 'bekliyor', 'uygulanmaz'] as const;
export type StageStatus = (typeof STAGE_STATUSES)[number];

export const STAGE_STATUS_LABELS: Readonly<Record<StageStatus, string>> = {
  tamam: 'Tamam',
  suruyor: 'Sürüyor',
  onay_bekliyor: 'Resmî onay bekliyor',
  bekliyor: 'Bekliyor',
  uygulanmaz: 'Uygulanmaz',
};

export interface StageState {
  status: StageStatus;
  detail: string;
  evidence: string[];
}

export function evidenceOf(event: LifecycleEvent): string {
  const { kind, eventDate, officialRef, officialDate, officialConfirmed } = event;
  // A confirmed event without a date is still shown as confirmed, with a word in place of the
  // date.
  const approval = officialConfirmed
    ? `resmî onay ${officialRef ?? ''} (${officialDate ? formatDateTR(officialDate) : 'tarihsiz'})`
    : 'resmî onay kaydı yok';
  return [LIFECYCLE_EVENT_LABELS[kind], formatDateTR(eventDate), approval].join(' · ');
}

/** A stage that only official events complete: all of them or, with the flag, any. */
export function officialStage(
  events: readonly LifecycleEvent[],
  absent: StageState,
  anyConfirmed = false,
): StageState {
  // Needed because every() is true for an empty list: without this line, a stage with no events
  // would count as completed.
  if (!events.length) return absent;
  const isConfirmed = ({ officialConfirmed }: LifecycleEvent) => officialConfirmed;
  // With one confirmed and one unconfirmed event, the stage is 'onay_bekliyor' by default and
  // 'tamam' with the flag.
  const done = anyConfirmed ? events.some(isConfirmed) : events.every(isConfirmed);
  return {
    status: done ? 'tamam' : 'onay_bekliyor',
    detail: done
      ? 'Resmî onay numarası ve tarihi kayıtlıdır.'
      : 'Olay kaydedilmiş ancak resmî onay numarası ve tarihi girilmemiş; onay kaydı olmadan bu aşama tamam sayılmaz.',
    evidence: events.map(evidenceOf),
  };
}
