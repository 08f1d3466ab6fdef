// The general support record of a support file, so that summaries and calculations see it like any other support.
import { APPROVED_DECISIONS } from '#shared/tesvik/destek/support-records.ts';
import { changedSupportFields } from '#shared/tesvik/destek/supports/impact.ts';
import type { Db } from '../../db/connection.ts';
import { findById, type NewRecord, saveWithHistory } from '../../db/history/save.ts';
import { destekSupports } from '../../db/schema/index.ts';
import type { DestekSupportRow } from '../../db/stores/tesvik/destek/supports.ts';
import type { HandlerContext } from '../../router/context.ts';
import { auditRecord } from '../../router/guards.ts';
import type { SaveReasons } from '../../router/records.ts';
import { markImpacts } from '../destek/impacts.ts';

/** Whether summaries count the record as a support that was granted. */
export function countsAsGranted(db: Db, supportId: string | null): boolean {
  const support = supportId ? findById({ db }, destekSupports, supportId) : undefined;
  return support?.status === 'aktif' && APPROVED_DECISIONS.includes(support.decision);
}

interface Synced {
  support: DestekSupportRow;
  isNew: boolean;
  /** The saved calculations that the change concerns. */
  impactCount: number;
}

/** Brings the record up to the file, or makes one. Whether it is archived stays as it is. */
export function syncSupport(
  ctx: HandlerContext,
  supportId: string | null,
  values: NewRecord<typeof destekSupports> & { companyId: string },
  { created, updated }: SaveReasons,
  action: string,
): Synced {
  const before = supportId ? findById(ctx, destekSupports, supportId) : undefined;
  const support = before
    ? saveWithHistory(
        destekSupports,
        { ...values, id: before.id, version: before.version },
        ctx.repo,
        updated,
      )
    : saveWithHistory(destekSupports, values, ctx.repo, created);
  const { id, companyId, benefitKind, amountState, amountMinor } = support;
  auditRecord(ctx, {
    table: 'destek_supports',
    id,
    companyId,
    action,
    after: { benefitKind, amountState, amountMinor },
  });
  const changed = before
    ? changedSupportFields({ ...before, status: 'aktif' }, { ...support, status: 'aktif' })
    : [];
  return { support, isNew: !before, impactCount: markImpacts(ctx, support, changed, before) };
}
