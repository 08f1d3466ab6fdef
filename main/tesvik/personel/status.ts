// Archives the records of the R&D staff, and brings back what could still be saved as it is.
import type { InputOf, ResultOf } from '#shared/contracts/define.ts';
import type { argeBordroDurumDegistir } from '#shared/contracts/tesvik/personel/records.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import type { ArgeStaffTarget } from '#shared/tesvik/personel/records.ts';
import { findById } from '../../db/history/save.ts';
import {
  argeAssignments,
  argeDayRecords,
  argeIncentiveRuns,
  argePersonnel,
  argeStatusPeriods,
} from '../../db/schema/index.ts';
import { findArgePerson } from '../../db/stores/tesvik/personel/records.ts';
import type { HandlerContext } from '../../router/context.ts';
import { requireActiveCompany, requireOwned } from '../../router/guards.ts';
import { type CompanyRecordTable, setArchiveStatus } from '../../router/records.ts';
import { assertDayCapacity, requirePerson, requireProject } from './guards.ts';
import { checkPersonRefs, requireFreePeriod } from './records.ts';
import { archiveTimeEntry, followRole, mirrorDay } from './time-ledger.ts';

type Change = InputOf<typeof argeBordroDurumDegistir>;
type Changer = (ctx: HandlerContext, change: Change) => void;

/**
 * Both steps are optional: a kind of record without them changes its status and nothing else, as
 * the incentive runs do.
 */
interface Steps<Row> {
  archive?(ctx: HandlerContext, row: Row, reason: string): void;
  /** Repeats the checks of the record's save. */
  restore?(ctx: HandlerContext, row: Row): void;
}

/**
 * Ties a table and its extra steps into one function, so that each kind of record passes through
 * the same sequence: ownership first, then the status change with its own step inside the
 * callback.
 */
const changer =
  <T extends CompanyRecordTable>(table: T, { archive, restore }: Steps<T['$inferSelect']> = {}): Changer =>
  (ctx, change) => {
    const row = requireOwned(ctx, table, change, 'Kayıt');
    setArchiveStatus(ctx, table, row, change, () => {
      // Archiving returns here, before the check on the company, so that check applies to
      // restoring alone.
      if (change.status === 'arsiv') return archive?.(ctx, row, change.reason);
      requireActiveCompany(ctx, change.companyId);
      restore?.(ctx, row);
    });
  };

/**
 * The Record type demands an entry for every target, so a new kind of record does not compile
 * until its changer is added.
 */
const CHANGERS: Readonly<Record<ArgeStaffTarget, Changer>> = {
  personel: changer(argePersonnel, {
    // The code may have been given to someone else while this person was archived, and what the
    // person refers to may have changed too, so both are checked again.
    restore(ctx, person) {
      if (findArgePerson(ctx.db, person, person.id))
        throw new ZvError('DOGRULAMA', 'Aynı kodlu etkin bir personel var; yeniden etkinleştirilemez.');
      checkPersonRefs(ctx, person, person);
    },
  }),
  durum: changer(argeStatusPeriods, {
    // Another period may have been entered over the same dates in the meantime, so the range has
    // to be free again.
    restore(ctx, period) {
      requirePerson(ctx, period.companyId, period.personnelId);
      requireFreePeriod(ctx, period);
    },
  }),
  gorev: changer(argeAssignments, {
    restore(ctx, { companyId, personnelId, projectId }) {
      requirePerson(ctx, companyId, personnelId);
      requireProject(ctx, companyId, projectId);
    },
  }),
  gun: changer(argeDayRecords, {
    // The ledger entry is archived along with its day. If its time is allocated to a grant,
    // archiveTimeEntry throws out of the callback.
    archive: (ctx, { companyId, timeEntryId }, reason) =>
      archiveTimeEntry(ctx, companyId, timeEntryId, reason),
    // The checks come first and the ledger is written last, so a refused day leaves its entry
    // untouched. A day without an entry has nothing to mirror.
    restore(ctx, day) {
      const { id, companyId, personnelId, projectId, timeEntryId } = day;
      const person = requirePerson(ctx, companyId, personnelId);
      requireProject(ctx, companyId, projectId);
      assertDayCapacity(ctx, person, day, [id]);
      // The archived entry may have been edited in the meantime.
      if (timeEntryId) mirrorDay(ctx, person, timeEntryId, day);
    },
  }),
  hesap: changer(argeIncentiveRuns),
};

export function setStaffStatus(
  change: Change,
  ctx: HandlerContext,
): ResultOf<typeof argeBordroDurumDegistir> {
  CHANGERS[change.target](ctx, change);
  // The period is read again after the change, and followRole must run after it too, because it
  // compares the ledger with the periods that are active now. Archiving can take a role away from
  // a day and restoring can give it back, so both directions need this.
  const period = change.target === 'durum' ? findById(ctx, argeStatusPeriods, change.id) : undefined;
  if (period) followRole(ctx, [period]);
  return { ok: true };
}
