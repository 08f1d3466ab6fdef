// The general support record of a support file, so that summaries and calculations see it like any other support.
import {
  APPROVED_DECISIONS,
  EXCLUDED_DECISIONS,
  SUPPORT_DECISION_LABELS,
} from '#shared/tesvik/destek/support-records.ts';
import { formatMoneyMinor } from '#shared/text/display.ts';
import type { Db } from '../../db/connection.ts';
import { findById, type NewRecord, saveWithHistory } from '../../db/history/save.ts';
import { destekSupports } from '../../db/schema/index.ts';
import type { DestekSupportRow } from '../../db/stores/tesvik/destek/supports.ts';
import type { HandlerContext } from '../../router/context.ts';
import { auditRecord } from '../../router/guards.ts';
import type { SaveReasons } from '../../router/records.ts';
import { changesOfSupport, markImpacts } from '../destek/impacts.ts';

type Recorded = Pick<DestekSupportRow, 'decision' | 'amountMinor'>;

/** A record in use that says otherwise than its file; nothing is said of one that counts for nothing on both sides. */
export function differingRecord(
  db: Db,
  supportId: string | null,
  wanted: Recorded,
): { recorded: Recorded; wanted: Recorded } | null {
  const support = supportId ? findById({ db }, destekSupports, supportId) : undefined;
  if (support?.status !== 'aktif') return null;
  const [before, after] = [support, wanted].map(({ decision }) => EXCLUDED_DECISIONS.includes(decision));
  if (before && after) return null;
  return before === after &&
    support.amountMinor === wanted.amountMinor &&
    APPROVED_DECISIONS.includes(support.decision) === APPROVED_DECISIONS.includes(wanted.decision)
    ? null
    : { recorded: support, wanted };
}

const stateText = ({ decision, amountMinor }: Recorded) =>
  `${SUPPORT_DECISION_LABELS[decision].toLocaleLowerCase('tr')}${EXCLUDED_DECISIONS.includes(decision) ? '' : `, ${amountMinor === null ? 'tutar bilinmiyor' : formatMoneyMinor(amountMinor)}`}`;

/** What to do about it stands in the sentence that holds this one. */
export const differenceText = ({ recorded, wanted }: NonNullable<ReturnType<typeof differingRecord>>) =>
  `destek kaydında "${stateText(recorded)}", dosyada "${stateText(wanted)}" yazıyor`;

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
  const changed = changesOfSupport(before ?? null, support);
  return { support, isNew: !before, impactCount: markImpacts(ctx, support, changed, before) };
}
