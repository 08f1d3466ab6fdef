/*
 * Adds events to a certificate and saves, cancels and brings back its events, machines and
 * employment checks. Each new or corrected record first passes requireOpenCertificate, then the
 * rules of its own kind, and is then written with its history and an audit record. Machines and
 * employment checks share saveMember for this, while events are only ever added and write both
 * themselves. Status changes go through setMemberStatus, whose callback repeats the rules only
 * when a cancelled record returns, so a cancellation is not held up by them.
 */
import type { InputOf } from '#shared/contracts/define.ts';
import type {
  yasamEmploymentSave,
  yasamEmploymentStatus,
  yasamEventAdd,
  yasamEventStatus,
  yasamMachineSave,
  yasamMachineStatus,
} from '#shared/contracts/tesvik/yatirim/yasam-records.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import {
  EVENTS_AFTER_CANCELLATION,
  type LifecycleEventKind,
  OFFICIAL_EVENT_KINDS,
} from '#shared/tesvik/yatirim/yasam/event-kinds.ts';
import { findById, saveWithHistory } from '../../../db/history/save.ts';
import {
  incentiveEmploymentChecks,
  incentiveEvents,
  incentiveMachines,
  incentiveSpendings,
} from '../../../db/schema/index.ts';
import { listIncentiveEvents } from '../../../db/stores/tesvik/yatirim/lifecycle.ts';
import type { HandlerContext } from '../../../router/context.ts';
import { auditRecord } from '../../../router/guards.ts';
import { requireOpenCertificate } from './certificate.ts';
import { type MemberKind, saveMember, setMemberStatus } from './member.ts';

interface Marked {
  kind: LifecycleEventKind;
  certificateId: string;
  itemCode: string | null;
}

/**
 * Keeps at most one active mark for each item of the preparation list on a certificate. Other
 * kinds of event may repeat. Cancelled marks are not read, so an item can be marked again after
 * its mark was cancelled.
 */
function assertNotMarked({ db }: HandlerContext, { kind, certificateId, itemCode }: Marked): void {
  if (kind !== 'etuys_hazir') return;
  const events = listIncentiveEvents(db, { certificateIds: [certificateId], statuses: ['aktif'] });
  if (events.some((event) => event.kind === kind && event.itemCode === itemCode))
    throw fieldError('itemCode', 'Bu E-TUYS maddesi zaten hazır olarak işaretlenmiş.');
}

/**
 * Tells whether an event of this kind may still be added once the certificate is cancelled; an
 * archived certificate refuses it even so.
 */
const takesCancelled = (kind: LifecycleEventKind) => EVENTS_AFTER_CANCELLATION.includes(kind);

export function addEvent(input: InputOf<typeof yasamEventAdd>, ctx: HandlerContext) {
  const { kind, officialRef, officialDate, companyId } = input;
  const { certificateNo } = requireOpenCertificate(ctx, input, takesCancelled(kind));
  assertNotMarked(ctx, input);
  // All three are needed: a kind that has an official side, the reference and the date. With a
  // reference but no date the event is saved as unconfirmed.
  const officialConfirmed = Boolean(OFFICIAL_EVENT_KINDS.includes(kind) && officialRef && officialDate);
  // An item code sent with any other kind of event is dropped, since only a mark of the
  // preparation list refers to an item.
  const saved = saveWithHistory(
    incentiveEvents,
    { ...input, officialConfirmed, itemCode: kind === 'etuys_hazir' ? input.itemCode : null },
    ctx.repo,
    'Yaşam döngüsü olayı eklendi',
  );
  auditRecord(ctx, {
    table: 'incentive_events',
    id: saved.id,
    companyId,
    after: { certificateNo, kind, eventDate: saved.eventDate, officialRef, officialConfirmed },
  });
  return saved;
}

/**
 * A returning event is judged by its stored kind, not by anything in the request. The event itself
 * is still cancelled at this point, so it does not count as its own duplicate.
 */
export const setEventStatus = (change: InputOf<typeof yasamEventStatus>, ctx: HandlerContext) =>
  setMemberStatus(ctx, { table: incentiveEvents, label: 'Yaşam döngüsü olayı' }, change, (event) => {
    requireOpenCertificate(ctx, event, takesCancelled(event.kind));
    assertNotMarked(ctx, event);
  });

const MACHINE: MemberKind<typeof incentiveMachines> = {
  table: incentiveMachines,
  label: 'Makine kalemi',
  noun: 'Makine kalemi',
  audited: ['origin', 'description', 'amountMinor', 'currency', 'invoiceNo', 'paymentDate'],
};

export function saveMachine(input: InputOf<typeof yasamMachineSave>, ctx: HandlerContext) {
  const certificate = requireOpenCertificate(ctx, input);
  const { spendingId } = input;
  // A spending that does not exist yields undefined here and is refused like one of another
  // certificate.
  if (spendingId && findById(ctx, incentiveSpendings, spendingId)?.certificateId !== certificate.id)
    throw fieldError('spendingId', 'Seçilen harcama kalemi bu belgeye ait değil.');
  return saveMember(ctx, MACHINE, certificate, input);
}

/**
 * `void` drops the certificate that the check returns; only its refusal matters.
 */
export const setMachineStatus = (change: InputOf<typeof yasamMachineStatus>, ctx: HandlerContext) =>
  setMemberStatus(ctx, MACHINE, change, (machine) => void requireOpenCertificate(ctx, machine));

const EMPLOYMENT: MemberKind<typeof incentiveEmploymentChecks> = {
  table: incentiveEmploymentChecks,
  label: 'İstihdam kaydı',
  noun: 'İstihdam kaydı',
  audited: ['asOfDate', 'committedCount', 'actualCount'],
};

/**
 * The certificate is checked while the arguments are evaluated, so a refusal comes before
 * saveMember reads or writes anything.
 */
export const saveEmployment = (input: InputOf<typeof yasamEmploymentSave>, ctx: HandlerContext) =>
  saveMember(ctx, EMPLOYMENT, requireOpenCertificate(ctx, input), input);

export const setEmploymentStatus = (change: InputOf<typeof yasamEmploymentStatus>, ctx: HandlerContext) =>
  setMemberStatus(ctx, EMPLOYMENT, change, (check) => void requireOpenCertificate(ctx, check));
