/*
 * Reads and saves how far the setup wizard has come. A save first checks that the chosen sources
 * and period exist and can be reached, then that the caller saw the latest version, and only then
 * writes. The state is computed before and after the write, for the audit entry and the answer.
 */
import type { InputOf } from '#shared/contracts/define.ts';
import {
  kaynakKurulum,
  kaynakKurulumKaydet,
  type SetupWizardState,
} from '#shared/contracts/sirket/kurulum.ts';
import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import { findById } from '../../db/history/save.ts';
import { dataSources } from '../../db/schema/index.ts';
import { putSetting } from '../../db/stores/settings.ts';
import { getFiscalPeriod } from '../../db/stores/sirket/periods.ts';
import type { HandlerContext } from '../../router/context.ts';
import { auditRecord } from '../../router/guards.ts';
import type { Router } from '../../router/router.ts';
import { SETUP_WIZARD_KEYS, wizardState } from './wizard-state.ts';

export function registerKurulumService(router: Router): void {
  router.handle(kaynakKurulum, (_, { db }) => wizardState(db));
  router.handle(kaynakKurulumKaydet, save);
}

function save(
  { version, action, summary, ...progress }: InputOf<typeof kaynakKurulumKaydet>,
  ctx: HandlerContext,
): SetupWizardState {
  const { db, repo, now: at } = ctx;
  const { id: userId } = ctx.requireUser();
  // Checked before anything is written, so one bad id leaves the settings as they were.
  for (const id of progress.sourceIds)
    assertReachable(ctx, findById({ db }, dataSources, id), 'Veri kaynağı');
  if (progress.periodId) assertReachable(ctx, getFiscalPeriod(db, progress.periodId), 'Mali dönem');

  const before = wizardState(db);
  const { lastStep, skipped, completed } = SETUP_WIZARD_KEYS;
  // The error carries the current state, so the caller can go on from there.
  if (before.version !== version)
    throw new ZvError('SURUM_CAKISMASI', null, { table: 'settings', id: lastStep, current: before });
  // Progress is stored on every save, also when postponing or completing, because the version that
  // callers compare belongs to this row.
  putSetting(repo, lastStep, { ...progress, at }, { history: false });
  if (action === 'ertele') putSetting(repo, skipped, { at, userId, step: progress.step });
  if (action === 'tamamla') putSetting(repo, completed, { at, userId, summary });

  const after = wizardState(db);
  // The entry is filed under the setting that the action wrote: 'ertele' gives the skipped key,
  // 'tamamla' the completed one, no action the last step.
  auditRecord(ctx, {
    table: 'settings',
    id: action ? { ertele: skipped, tamamla: completed }[action] : lastStep,
    companyId: progress.companyId,
    before: { status: before.status, step: before.step },
    after: {
      status: after.status,
      step: after.step,
      kaynaklar: after.origins,
      ...(summary.length && { ozet: summary }),
    },
  });
  return after;
}

/**
 * A record that doesn't exist is reported as not found; one that does is judged by the company it
 * belongs to.
 */
function assertReachable(ctx: HandlerContext, record: { companyId: string } | undefined, what: string): void {
  if (!record) throw new ZvError('BULUNAMADI', bulunamadiIletisi(what));
  ctx.assertCompanyAccess(record.companyId);
}
