/*
 * Closes a deduction period with its computed result, or opens a closed one again. The work is
 * split in two: prepareResult awaits the long calculation and hands back JSON text, and
 * finalizePeriod, which has no await, writes that text together with the finalizing moment, the
 * history entry and the audit record. Both put the period through requirePeriod, as its state may
 * change while the calculation pauses. Opening again takes the same path with a null result.
 */
import { setImmediate } from 'node:timers/promises';
import type { InputOf } from '#shared/contracts/define.ts';
import type { argeIndDonemKesinlestir } from '#shared/contracts/tesvik/arge/periods.ts';
import { withPauses } from '#shared/data/steps.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { saveWithHistory } from '../../db/history/save.ts';
import { argeIndPeriods } from '../../db/schema/index.ts';
import type { ArgePeriodRow } from '../../db/stores/tesvik/arge/records.ts';
import type { HandlerContext } from '../../router/context.ts';
import { auditRecord, requireOwned } from '../../router/guards.ts';
import type { Moment } from './base-view.ts';
import { periodDto } from './dto.ts';
import { buildHesapView } from './settled.ts';

type Request = InputOf<typeof argeIndDonemKesinlestir>;

/**
 * Lets through an active period whose state is the opposite of what is asked: an open one to
 * finalize, a finalized one to open.
 */
function requirePeriod(ctx: HandlerContext, request: Request): ArgePeriodRow {
  const period = requireOwned(ctx, argeIndPeriods, request, 'Dönem');
  if (period.status !== 'aktif') throw fieldError('id', 'Arşivdeki dönem kesinleştirilemez.');
  if (request.finalize && period.finalizedAt) throw new ZvError('DOGRULAMA', 'Dönem zaten kesinleştirilmiş.');
  if (!request.finalize && !period.finalizedAt)
    throw new ZvError('DOGRULAMA', 'Dönem kesinleştirilmemiş; açılacak kayıt yok.');
  return period;
}

/** The result that a period keeps; a year's expenses take more than a moment to add up. */
export async function prepareResult(
  request: Request,
  ctx: HandlerContext,
  moment: Moment,
): Promise<string | null> {
  const period = requirePeriod(ctx, request);
  if (!request.finalize) return null;
  const view = await withPauses(buildHesapView(ctx.db, period, moment), setImmediate);
  const { value, note = 'veri eksik.' } = view.deduction.entitlement;
  if (value === null)
    throw new ZvError('DOGRULAMA', `İndirim hakkı hesaplanamadığı için dönem kesinleştirilemez: ${note}`);
  // The two fields are reset in the copy, so the stored text doesn't carry an earlier saved result
  // within itself.
  return JSON.stringify({ ...view, saved: null, changedSinceSaved: false });
}

export function finalizePeriod(request: Request, ctx: HandlerContext, resultJson: string | null) {
  const { id, version, companyId, finalize, reason } = request;
  const period = requirePeriod(ctx, request);
  if (!finalize && !reason)
    throw fieldError(
      'reason',
      'Kayıtlı hesabı açmak için gerekçe yazın; gerekçe sürüm geçmişine ve denetim izine yazılır.',
    );
  // Opening writes null here and, with the null that prepareResult gave for it, in resultJson, so
  // the period keeps no old result.
  const finalizedAt = finalize ? ctx.now : null;
  const saved = saveWithHistory(
    argeIndPeriods,
    { id, version, finalizedAt, resultJson },
    ctx.repo,
    reason ?? 'Dönem hesabı kesinleştirildi',
    { action: 'status' },
  );
  auditRecord(ctx, {
    table: 'arge_ind_periods',
    id,
    companyId,
    before: { finalizedAt: period.finalizedAt },
    after: { finalizedAt },
    reason,
  });
  return periodDto(saved);
}
