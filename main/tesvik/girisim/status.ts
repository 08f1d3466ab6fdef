/*
 * Moves a startup record between active and archived. `setGirisStatus` looks up the handler of the
 * change's target, and `statusTarget` has built each handler: it fetches the owned row first and
 * then gives `setArchiveStatus` a callback with the checks. The checks mirror each other along the
 * links: a parent is not archived while active children hang on it, and a child does not return
 * while its parent is not active.
 */
import type { InputOf } from '#shared/contracts/define.ts';
import type { girisDurumDegistir } from '#shared/contracts/tesvik/girisim/operations.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import type { GirisTarget } from '#shared/tesvik/girisim/targets.ts';
import { findById } from '../../db/history/save.ts';
import {
  girisBadges,
  girisDeals,
  girisIpAssets,
  girisIpIncomes,
  girisIpTasks,
  girisShares,
  girisVcInvestments,
  girisVcObligations,
} from '../../db/schema/index.ts';
import {
  listGirisIpIncomes,
  listGirisIpTasks,
  listGirisVcInvestments,
} from '../../db/stores/tesvik/girisim/records.ts';
import type { HandlerContext } from '../../router/context.ts';
import { requireActiveCompany, requireOwned } from '../../router/guards.ts';
import { type CompanyRecordTable, setArchiveStatus } from '../../router/records.ts';
import { refuseTwinObligation } from './records.ts';

interface Change {
  companyId: string;
  id: string;
  version: number;
  status: 'aktif' | 'arsiv';
  reason: string;
}

/** What archiving a record would break, and what its return has to find in order. */
interface Checks<Row> {
  archive?(row: Row, ctx: HandlerContext): void;
  restore?(row: Row, ctx: HandlerContext): void;
}

/** One kind of record whose status a user changes. */
export function statusTarget<T extends CompanyRecordTable>(table: T, checks: Checks<T['$inferSelect']> = {}) {
  return (change: Change, ctx: HandlerContext): void => {
    const row = requireOwned(ctx, table, change, 'Kayıt');
    setArchiveStatus(ctx, table, row, change, () => {
      // Archiving leaves here, so it does not ask for an active company; only a return does. On a
      // return the company is checked before the record's own links.
      if (change.status === 'arsiv') return checks.archive?.(row, ctx);
      requireActiveCompany(ctx, row.companyId);
      checks.restore?.(row, ctx);
    });
  };
}

export function refuseIf(refused: boolean, message: string): void {
  if (refused) throw new ZvError('DOGRULAMA', message);
}

/**
 * Incomes and tasks share this check. An asset that cannot be found gives `undefined`, which also
 * differs from 'aktif', so it is refused with the same message as an archived one.
 */
const ofOpenAsset = {
  restore: ({ assetId }: { assetId: string }, ctx: HandlerContext) =>
    refuseIf(
      findById(ctx, girisIpAssets, assetId)?.status !== 'aktif',
      'Bağlı fikrî hak arşivde; önce hakkı yeniden etkinleştirin.',
    ),
};

/**
 * The `Record` over `GirisTarget` makes a target without a handler a type error. Entries without
 * checks have no link that a status change looks at.
 */
const STATUS_TARGETS: Readonly<Record<GirisTarget, (change: Change, ctx: HandlerContext) => void>> = {
  finansman: statusTarget(girisDeals),
  rozet: statusTarget(girisBadges),
  pay: statusTarget(girisShares),
  yukumluluk: statusTarget(girisVcObligations, {
    // Only active investment lines block the archive; lines that are archived already do not.
    archive: ({ id, companyId }, { db }) =>
      refuseIf(
        listGirisVcInvestments(db, { companyIds: [companyId], statuses: ['aktif'], obligationIds: [id] })
          .length > 0,
        'Bu yükümlülüğe bağlı etkin yatırım satırları var; önce satırları arşive alın.',
      ),
    restore: (obligation, ctx) => refuseTwinObligation(ctx, obligation),
  }),
  yatirim: statusTarget(girisVcInvestments, {
    restore: ({ obligationId }, ctx) =>
      refuseIf(
        findById(ctx, girisVcObligations, obligationId)?.status !== 'aktif',
        'Bağlı yükümlülük arşivde; önce yükümlülüğü yeniden etkinleştirin.',
      ),
  }),
  'fikri-hak': statusTarget(girisIpAssets, {
    archive({ id, companyId }, { db }) {
      // `as const` keeps the literal types, so that one filter fits both lists. Tasks are read
      // only when no active income was found.
      const children = { companyIds: [companyId], statuses: ['aktif'], assetIds: [id] } as const;
      refuseIf(
        listGirisIpIncomes(db, children).length > 0 || listGirisIpTasks(db, children).length > 0,
        'Bu fikrî hakka bağlı etkin gelir ya da görev kayıtları var; önce onları arşive alın.',
      );
    },
  }),
  'ip-gelir': statusTarget(girisIpIncomes, ofOpenAsset),
  'ip-gorev': statusTarget(girisIpTasks, ofOpenAsset),
};

export function setGirisStatus(change: InputOf<typeof girisDurumDegistir>, ctx: HandlerContext) {
  STATUS_TARGETS[change.target](change, ctx);
  return { ok: true } as const;
}
