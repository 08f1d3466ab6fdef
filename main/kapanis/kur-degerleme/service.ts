import type { InputOf } from '#shared/contracts/define.ts';
import { kurDegerlemeGetir, kurDegerlemeKaydet } from '#shared/contracts/kapanis/kur-degerleme.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import {
  foreignAmountOf,
  foreignAmountProblem,
  VARSAYILAN_KUR_SECENEKLERI,
} from '#shared/kapanis/revaluation.ts';
import { canonicalJson } from '#shared/wire/canonical-json.ts';
import { figuresToCappedDto } from '#shared/wire/figure-dto.ts';
import { periodOfStoredRun, requireRun } from '../../analiz/context/records.ts';
import { runLinesWithMovements } from '../../analiz/context/related-lines.ts';
import { getSettingRow, putSetting } from '../../db/stores/settings.ts';
import type { HandlerContext } from '../../router/context.ts';
import { auditRecord } from '../../router/guards.ts';
import type { Router } from '../../router/router.ts';
import { kurDegerlemeHesabi, revaluationKey, revaluationRecord } from './record.ts';

export function registerKurDegerlemeHandlers(router: Router): void {
  router.handle(kurDegerlemeGetir, revaluationView);
  router.handle(kurDegerlemeKaydet, saveKurDegerleme);
}

function revaluationView({ runId }: InputOf<typeof kurDegerlemeGetir>, ctx: HandlerContext) {
  const { db } = ctx;
  const run = requireRun(ctx, runId);
  const record = revaluationRecord(db, run);
  const result = kurDegerlemeHesabi(
    db,
    runLinesWithMovements(db, run),
    record,
    periodOfStoredRun(db, run).endDate,
  );
  return {
    ...figuresToCappedDto(result),
    secenekler: record.secenekler,
    version: getSettingRow(db, revaluationKey(run))?.version ?? null,
  };
}

function plainAmount(accountCode: string, typed: string | null): string | null {
  const problem = typed && foreignAmountProblem(accountCode, typed);
  if (problem) throw new ZvError('DOGRULAMA', problem);
  return typed && foreignAmountOf(typed);
}

function saveKurDegerleme(
  { runId, hesaplar, secenekler, version }: InputOf<typeof kurDegerlemeKaydet>,
  ctx: HandlerContext,
) {
  const run = requireRun(ctx, runId);
  const id = revaluationKey(run);
  const currentVersion = getSettingRow(ctx.db, id)?.version ?? null;
  if (currentVersion !== version)
    throw new ZvError('SURUM_CAKISMASI', null, {
      table: 'settings',
      id,
      expectedVersion: version,
      currentVersion,
    });
  const [twice] =
    [...Map.groupBy(hesaplar, ({ accountCode }) => accountCode)].find(([, same]) => same.length > 1) ?? [];
  if (twice)
    throw new ZvError('DOGRULAMA', `${twice} hesabı listede iki kez var; her hesap bir kez girilir.`);

  const before = revaluationRecord(ctx.db, run);
  const after = {
    hesaplar: hesaplar.map((account) => ({
      ...account,
      foreignAmount: plainAmount(account.accountCode, account.foreignAmount),
    })),
    secenekler: { ...VARSAYILAN_KUR_SECENEKLERI, ...secenekler },
  };
  if (canonicalJson(before) !== canonicalJson(after)) {
    putSetting(ctx.repo, id, after, {
      reason: 'Kur değerlemesi döviz tutarları veya seçenekleri değiştirildi',
    });
    auditRecord(ctx, { table: 'settings', id, companyId: run.companyId, before, after });
  } else ctx.audit({ withoutRow: true });
  return { ok: true } as const;
}
