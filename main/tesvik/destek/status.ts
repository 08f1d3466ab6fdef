// Archives the records of projects and supports, and brings back what could still be saved as it is.
import type { InputOf, ResultOf } from '#shared/contracts/define.ts';
import type { destekDurumDegistir } from '#shared/contracts/tesvik/destek/allocations.ts';
import { refusal } from '#shared/errors/zv-error.ts';
import type { DestekTarget } from '#shared/tesvik/destek/projects.ts';
import type { AllocationSourceKind } from '#shared/tesvik/destek/support-records.ts';
import { findById, saveWithHistory } from '../../db/history/save.ts';
import {
  destekAllocations,
  destekExpenses,
  destekParties,
  destekProjects,
  destekRevenues,
  destekSupports,
  destekTimeEntries,
  destekWorkPackages,
  destekWorkplaces,
} from '../../db/schema/index.ts';
import { countDestekAllocations, isAllocated } from '../../db/stores/tesvik/destek/allocations.ts';
import { findArgeDayOfEntry } from '../../db/stores/tesvik/personel/records.ts';
import type { HandlerContext } from '../../router/context.ts';
import { requireActiveCompany, requireOwned } from '../../router/guards.ts';
import { type CompanyRecordTable, setArchiveStatus } from '../../router/records.ts';
import { assertDayCapacity } from '../personel/guards.ts';
import { usesOfExpenses } from '../uses.ts';
import { resolveFitting } from './allocations.ts';
import { OF_STAFF_DAY } from './entries.ts';
import { markImpacts } from './impacts.ts';
import { hasOtherPackage, hasOtherProject, packageCodeTaken } from './project-saves.ts';
import { openProject } from './refs.ts';

type Change = InputOf<typeof destekDurumDegistir>;
type Changer = (ctx: HandlerContext, change: Change) => void;

/**
 * Each check refuses by throwing; returning normally lets the change go on. A table that leaves
 * one out has no rule of its own in that direction.
 */
interface Checks<Row> {
  archivable?(ctx: HandlerContext, row: Row): void;
  restorable?(ctx: HandlerContext, row: Row): void;
}

/**
 * Builds the handler of one table. The row is fetched through requireOwned first, and the table's
 * checks then go to setArchiveStatus as a callback that works on that same row.
 */
const changer =
  <T extends CompanyRecordTable>(
    table: T,
    { archivable, restorable }: Checks<T['$inferSelect']> = {},
  ): Changer =>
  (ctx, change) => {
    const row = requireOwned(ctx, table, change, 'Kayıt');
    setArchiveStatus(ctx, table, row, change, () => {
      // Archiving leaves the callback here, so the demand for an active company below holds only
      // for bringing a record back.
      if (change.status === 'arsiv') return archivable?.(ctx, row);
      requireActiveCompany(ctx, change.companyId);
      restorable?.(ctx, row);
    });
  };

interface Entry {
  id: string;
  companyId: string;
  projectId: string;
}

/** A dated record of a project, of which supports may take shares. */
const entryChecks = (kinds: readonly AllocationSourceKind[]): Checks<Entry> => ({
  archivable({ db }, { companyId, id }) {
    if (isAllocated(db, companyId, kinds, id))
      throw refusal(
        'Bu kayıt bir desteğe tahsis edilmiş; arşive almadan önce ilgili tahsisleri arşive alın.',
      );
  },
  // Only the checks inside openProject matter here, so void drops its result.
  restorable: (ctx, { companyId, projectId }) => void openProject(ctx, companyId, projectId),
});

const TIME_CHECKS = entryChecks(['zaman']);
/**
 * Allocations can name an expense as their source under two kinds, so a share taken under either
 * one blocks its archiving.
 */
const EXPENSE_CHECKS = entryChecks(['gider', 'varlik']);

/**
 * The Record type demands an entry for each target, so a new DestekTarget doesn't compile until it
 * has a changer here.
 */
const CHANGERS: Readonly<Record<DestekTarget, Changer>> = {
  isyeri: changer(destekWorkplaces),
  proje: changer(destekProjects, {
    // While the project lay in the archive its code may have gone to another one; bringing it back
    // would then leave two active projects with one code.
    restorable(ctx, project) {
      if (hasOtherProject(ctx, project))
        throw refusal('Aynı kodlu etkin bir proje var; yeniden etkinleştirilemez.');
    },
  }),
  taraf: changer(destekParties, {
    restorable: (ctx, { companyId, projectId }) => void openProject(ctx, companyId, projectId),
  }),
  'is-paketi': changer(destekWorkPackages, {
    // The project is checked before the code, so when both stand in the way the user reads about
    // the project first.
    restorable(ctx, workPackage) {
      openProject(ctx, workPackage.companyId, workPackage.projectId);
      if (hasOtherPackage(ctx, workPackage)) throw refusal(packageCodeTaken(workPackage.code));
    },
  }),
  zaman: changer(destekTimeEntries, {
    // An entry of a staff day follows that day: it can't be archived while the day is active nor,
    // below, restored while the day is archived. An entry without such a day gives undefined and
    // passes both tests.
    archivable(ctx, entry) {
      if (findArgeDayOfEntry(ctx.db, entry)?.status === 'aktif') throw refusal(OF_STAFF_DAY);
      TIME_CHECKS.archivable?.(ctx, entry);
    },
    restorable(ctx, entry) {
      if (findArgeDayOfEntry(ctx.db, entry)?.status === 'arsiv') throw refusal(OF_STAFF_DAY);
      TIME_CHECKS.restorable?.(ctx, entry);
      // Once the entry is back its time counts in the day again, and other entries may have been
      // written meanwhile, so the day's capacity is checked anew.
      assertDayCapacity(ctx, entry, { ...entry, category: 'merkez_ici' }, [entry.id]);
    },
  }),
  gider: changer(destekExpenses, {
    ...EXPENSE_CHECKS,
    // This replaces the archivable that the spread brought in, so the shared check has to be
    // called by hand; without that call an allocated expense could be archived. The spread's
    // restorable stays in force.
    archivable(ctx, expense) {
      EXPENSE_CHECKS.archivable?.(ctx, expense);
      // A claim line with 0 doesn't hold the expense back; one with 1 already does.
      if (usesOfExpenses(ctx.db, [expense.id])(expense.id).some(({ claimedMinor }) => claimedMinor > 0))
        throw refusal(
          'Bu gider bir TÜBİTAK talebinde isteniyor; arşive almadan önce talepteki satırını arşive alın.',
        );
    },
  }),
  gelir: changer(destekRevenues, entryChecks(['gelir'])),
  destek: changer(destekSupports, {
    // Only active allocations count, so a support whose allocations are all archived can be
    // archived too.
    archivable({ db }, { id }) {
      if (countDestekAllocations(db, { supportIds: [id], statuses: ['aktif'] }))
        throw refusal('Bu desteğin etkin tahsisleri var; arşive almadan önce tahsisleri arşive alın.');
    },
    // A support may belong to no project; then there is no project to check.
    restorable(ctx, { companyId, projectId }) {
      if (projectId) openProject(ctx, companyId, projectId);
    },
  }),
  tahsis: changer(destekAllocations),
};

/** Its source may have changed meanwhile: the allocation is resolved anew, and must still fit. */
function resolveAgain(ctx: HandlerContext, id: string): void {
  // Read after the status change, so its version is the one that change left behind.
  const allocation = findById(ctx, destekAllocations, id);
  if (!allocation) return;
  const resolvedMinor = resolveFitting(ctx, allocation);
  // An unchanged amount saves nothing and adds no history entry. If 10000 was stored and the
  // source now yields 8000, the 8000 is saved with a reason of its own.
  if (resolvedMinor === allocation.resolvedMinor) return;
  const { version } = allocation;
  saveWithHistory(
    destekAllocations,
    { id, version, resolvedMinor },
    ctx.repo,
    'Tahsis, kaynağın tutarına göre yeniden hesaplandı',
  );
}

/**
 * A refusal in the changer throws before anything below runs. After that a restored allocation is
 * recalculated, and a support marks its impacts whether it was archived or restored; other targets
 * report an impactCount of 0.
 */
export function setDestekStatus(change: Change, ctx: HandlerContext): ResultOf<typeof destekDurumDegistir> {
  const { target, id, status } = change;
  CHANGERS[target](ctx, change);
  if (target === 'tahsis' && status === 'aktif') resolveAgain(ctx, id);
  const support = target === 'destek' ? findById(ctx, destekSupports, id) : undefined;
  return { ok: true, impactCount: support ? markImpacts(ctx, support, ['kayıt durumu']) : 0 };
}
