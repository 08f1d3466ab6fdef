/*
 * Archives Ar-Ge records and brings them back. The target in the request picks an entry of one
 * table, and that entry loads the row under its company and hands the checks for the wanted
 * direction to setArchiveStatus. Checks refuse by throwing, so a change that returns has passed
 * them. Each kind is checked on its return, but only centers and periods can be refused on being
 * archived.
 */
import type { InputOf } from '#shared/contracts/define.ts';
import type { argeIndDurumDegistir } from '#shared/contracts/tesvik/arge/centers.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import type { ArgeTarget } from '#shared/tesvik/arge/records.ts';
import {
  argeIndCenterEvents,
  argeIndCenterStaff,
  argeIndCenters,
  argeIndExpenseClasses,
  argeIndGrantEffects,
  argeIndIndicators,
  argeIndOrders,
  argeIndPeriods,
  argeIndProjectLinks,
} from '../../db/schema/index.ts';
import {
  findActiveArgeIndLink,
  findActiveExpenseClass,
  findActiveGrantEffect,
  findTwinCenter,
  hasActiveCenterLink,
} from '../../db/stores/tesvik/arge/records.ts';
import type { HandlerContext } from '../../router/context.ts';
import { requireActiveCompany, requireOwned } from '../../router/guards.ts';
import { type CompanyRecordTable, setArchiveStatus } from '../../router/records.ts';
import { openProject } from '../destek/refs.ts';
import { hasTwinIndicator, refuseTwinPeriod } from './records.ts';
import { checkLinkPath, openAllocation, openCenter, openExpense } from './references.ts';

type Change = InputOf<typeof argeIndDurumDegistir>;

const refuseIf = (refused: boolean, message: string) => {
  if (refused) throw new ZvError('DOGRULAMA', message);
};

/** What archiving a record would break, and what its return has to find in order. */
interface Checks<Row> {
  /**
   * Either check may be left out, and that direction then has no condition of its own.
   */
  archive?: (row: Row, ctx: HandlerContext) => void;
  restore?: (row: Row, ctx: HandlerContext) => void;
}

/**
 * The row type follows from the table, so the checks of an entry can only read columns which that
 * table has.
 */
function target<T extends CompanyRecordTable>(table: T, checks: Checks<T['$inferSelect']> = {}) {
  return (change: Change, ctx: HandlerContext) => {
    const row = requireOwned(ctx, table, change, 'Kayıt');
    setArchiveStatus(ctx, table, row, change, () => {
      // Archiving leaves here before the company is looked at, so this callback does not ask for
      // an active company. Only a return needs one, and it is checked before the record's own
      // conditions.
      if (change.status === 'arsiv') return checks.archive?.(row, ctx);
      requireActiveCompany(ctx, row.companyId);
      checks.restore?.(row, ctx);
    });
  };
}

/**
 * Shared by staff and events, which both hang on a center. Only the refusal of openCenter matters,
 * so its result is discarded.
 */
const ofOpenCenter = {
  restore: ({ companyId, centerId }: { companyId: string; centerId: string }, ctx: HandlerContext) =>
    void openCenter(ctx, companyId, centerId),
};

/**
 * Keyed by every ArgeTarget, so a new target without an entry here does not compile.
 */
const STATUS_TARGETS: Readonly<Record<ArgeTarget, (change: Change, ctx: HandlerContext) => void>> = {
  merkez: target(argeIndCenters, {
    archive: ({ id }, { db }) =>
      refuseIf(
        hasActiveCenterLink(db, id),
        'Bu merkeze bağlı etkin projeler var; arşive almadan önce projelerin yararlanıcı yolunu değiştirin.',
      ),
    // While a center is archived, another may have taken its name, so the name has to be free
    // again on return.
    restore(center, ctx) {
      refuseIf(
        findTwinCenter(ctx.db, center) !== undefined,
        'Aynı adlı etkin bir merkez var; yeniden etkinleştirilemez.',
      );
    },
  }),
  'merkez-personel': target(argeIndCenterStaff, ofOpenCenter),
  'merkez-olay': target(argeIndCenterEvents, ofOpenCenter),
  'proje-bagi': target(argeIndProjectLinks, {
    // A project carries one active link. That is checked first, then the project itself, then
    // whether the path of the link still holds.
    restore(link, ctx) {
      refuseIf(
        findActiveArgeIndLink(ctx.db, link.projectId) !== undefined,
        'Aynı projenin etkin bir Ar-Ge bağı var; yeniden etkinleştirilemez.',
      );
      openProject(ctx, link.companyId, link.projectId);
      checkLinkPath(ctx, link);
    },
  }),
  siparis: target(argeIndOrders, {
    restore(order, ctx) {
      openProject(ctx, order.companyId, order.projectId);
    },
  }),
  'gider-sinifi': target(argeIndExpenseClasses, {
    // The expense may have been classified anew in the meantime, and a return would leave it with
    // two active classes.
    restore({ companyId, expenseId }, ctx) {
      refuseIf(
        findActiveExpenseClass(ctx.db, expenseId) !== undefined,
        'Aynı giderin etkin bir sınıf kaydı var; yeniden etkinleştirilemez.',
      );
      openExpense(ctx, companyId, expenseId);
    },
  }),
  'hibe-etkisi': target(argeIndGrantEffects, {
    restore({ companyId, allocationId }, ctx) {
      refuseIf(
        findActiveGrantEffect(ctx.db, allocationId) !== undefined,
        'Aynı tahsis için etkin bir karar var; yeniden etkinleştirilemez.',
      );
      openAllocation(ctx, companyId, allocationId);
    },
  }),
  donem: target(argeIndPeriods, {
    // Only an open period, with finalizedAt null, can go. A finalised one must first be opened
    // with a reason.
    archive: ({ finalizedAt }) =>
      refuseIf(
        finalizedAt !== null,
        'Kesinleştirilmiş dönem arşive alınamaz; önce "Kaydı aç" ile gerekçeyle açın.',
      ),
    // Throws by itself, unlike hasTwinIndicator below, which only answers and therefore needs
    // refuseIf around it.
    restore: (period, ctx) => refuseTwinPeriod(ctx, period),
  }),
  gosterge: target(argeIndIndicators, {
    restore: (indicator, ctx) =>
      refuseIf(
        hasTwinIndicator(ctx, indicator),
        'Aynı yıl ve kolda aynı kodlu etkin bir gösterge var; yeniden etkinleştirilemez.',
      ),
  }),
};

export function setArgeStatus(change: Change, ctx: HandlerContext) {
  // A refusal leaves as an exception, so ok is returned only after the change went through.
  STATUS_TARGETS[change.target](change, ctx);
  return { ok: true } as const;
}
