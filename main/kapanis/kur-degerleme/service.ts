/*
 * Serves the foreign-currency revaluation of one analysis run: one handler returns the calculated
 * view, the other stores the foreign amounts and options that were entered. Both do their trial
 * balance reading in a prepare step, a generator run with setImmediate pauses so that other work
 * gets a turn, and its result reaches the handler as the third argument. The entries live in a
 * settings row under the run's key. The view hands out that row's version, and a save has to send
 * the same version back.
 */
import { setImmediate } from 'node:timers/promises';
import { mayBeValued, revaluedBalances } from '#engine/kapanis/kur-degerleme/lines.ts';
import { isFixedAsset } from '#engine/kapanis/kur-degerleme/revaluation.ts';
import { canonicalCode } from '#shared/analiz/accounts/account-code.ts';
import { debitNetOf } from '#shared/analiz/tablolar/lines/sums.ts';
import type { InputOf } from '#shared/contracts/define.ts';
import {
  type KurDegerlemeView,
  kurDegerlemeGetir,
  kurDegerlemeKaydet,
} from '#shared/contracts/kapanis/kur-degerleme.ts';
import { type Steps, withPauses } from '#shared/data/steps.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import {
  foreignAmountOf,
  foreignAmountProblem,
  VARSAYILAN_KUR_SECENEKLERI,
} from '#shared/kapanis/revaluation.ts';
import { Decimal, ZERO } from '#shared/money/decimal.ts';
import { canonicalJson } from '#shared/wire/canonical-json.ts';
import { figuresToCappedDto } from '#shared/wire/figure-dto.ts';
import { periodOfStoredRun, requireRun } from '../../analiz/context/records.ts';
import { openingForRunInSteps } from '../../analiz/context/related-lines.ts';
import type { Db } from '../../db/connection.ts';
import type { AnalysisRunRow } from '../../db/stores/analiz/analysis-runs.ts';
import { linesOfAccountsInSteps } from '../../db/stores/analiz/trial-balance-steps.ts';
import { exchangedAccounts } from '../../db/stores/belge/exchanged-accounts.ts';
import { getSettingRow, putSetting } from '../../db/stores/settings.ts';
import type { HandlerContext } from '../../router/context.ts';
import { auditRecord, requireActiveCompany } from '../../router/guards.ts';
import type { Router } from '../../router/router.ts';
import { kurDegerlemeHesabi, revaluationKey, revaluationRecord, revaluedAccounts } from './record.ts';

export function registerKurDegerlemeHandlers(router: Router): void {
  router.handle(kurDegerlemeGetir, (_input, _ctx, view: KurDegerlemeView) => view, {
    prepare: ({ runId }, ctx) => withPauses(revaluationView(ctx.db, requireRun(ctx, runId)), setImmediate),
  });
  router.handle(kurDegerlemeKaydet, saveKurDegerleme, {
    prepare: ({ runId, hesaplar }, ctx) =>
      withPauses(balancesOf(ctx.db, requireRun(ctx, runId), hesaplar), setImmediate),
  });
}

/**
 * Reads just the lines of the entered accounts and reduces them to the balances that
 * saveKurDegerleme stores beside the amounts. Both sides go through canonicalCode, so two
 * spellings of one account still match.
 */
function* balancesOf(
  db: Db,
  { trialBalanceId }: AnalysisRunRow,
  hesaplar: readonly { accountCode: string }[],
): Steps<ReadonlyMap<string, string>> {
  const codes = new Set(hesaplar.map(({ accountCode }) => canonicalCode(accountCode)));
  const isEntered = ({ accountCode }: { accountCode: string }) => codes.has(canonicalCode(accountCode));
  return revaluedBalances(yield* linesOfAccountsInSteps(db, trialBalanceId, isEntered));
}

function* revaluationView(db: Db, run: AnalysisRunRow): Steps<KurDegerlemeView> {
  const period = periodOfStoredRun(db, run);
  const { endDate } = period;
  const record = revaluedAccounts(db, run, endDate, yield* exchangedAccounts(db, period));
  const version = getSettingRow(db, revaluationKey(run))?.version ?? null;
  const isValued = mayBeValued(record.hesaplar);
  // One read fetches the valued accounts and the fixed assets together. Which assets stay can't be
  // decided here, because that takes the opening lines loaded below.
  const asked = yield* linesOfAccountsInSteps(
    db,
    run.trialBalanceId,
    (line) => isValued(line) || isFixedAsset(line),
  );
  yield;
  const opening = yield* openingForRunInSteps(db, run);
  // Without an opening the map is empty, and then an asset with any positive debit figure counts
  // as bought.
  const began = new Map(
    opening?.lines.map((line) => [canonicalCode(line.accountCode), debitNetOf(line)] as const),
  );
  // A loan is part of what an asset costs only in the year in which it was bought.
  const isBought = ({ accountCode, debitBalance, debitTotal = ZERO }: (typeof asked)[number]) =>
    Decimal.max(debitBalance, debitTotal).gt(began.get(canonicalCode(accountCode)) ?? ZERO);
  // An asset that opened at 100 stays if its debit balance or debit total is 150, and drops out if
  // neither is above 100. A line that isValued accepts stays either way.
  const lines = asked.filter((line) => isValued(line) || isBought(line));
  const result = yield* kurDegerlemeHesabi(db, run, lines, record, endDate);
  yield;
  return { ...figuresToCappedDto(result), secenekler: record.secenekler, version };
}

/**
 * Null means no amount was entered and passes through unchecked; a typed amount with a problem
 * stops the whole save.
 */
function plainAmount(accountCode: string, typed: string | null): string | null {
  const problem = typed && foreignAmountProblem(accountCode, typed);
  if (problem) throw new ZvError('DOGRULAMA', problem);
  return typed && foreignAmountOf(typed);
}

function saveKurDegerleme(
  { runId, hesaplar, secenekler, version }: InputOf<typeof kurDegerlemeKaydet>,
  ctx: HandlerContext,
  balances: ReadonlyMap<string, string>,
) {
  const run = requireRun(ctx, runId);
  requireActiveCompany(ctx, run.companyId);
  const id = revaluationKey(run);
  // Null stands for no stored row, so a first save must send null. If the row is at version 3 and
  // the screen loaded version 2, the save stops here instead of overwriting newer entries.
  const currentVersion = getSettingRow(ctx.db, id)?.version ?? null;
  if (currentVersion !== version)
    throw new ZvError('SURUM_CAKISMASI', null, {
      table: 'settings',
      id,
      expectedVersion: version,
      currentVersion,
    });
  // Grouping by canonical code also catches one account written in two ways. The message quotes
  // the first spelling in the group.
  const [twice] =
    [...Map.groupBy(hesaplar, ({ accountCode }) => canonicalCode(accountCode)).values()].find(
      (same) => same.length > 1,
    ) ?? [];
  if (twice)
    throw new ZvError(
      'DOGRULAMA',
      `${twice.accountCode} hesabı listede iki kez var; her hesap bir kez girilir.`,
    );

  // Has to be read before putSetting, since both the comparison and the audit record need the old
  // state.
  const before = revaluationRecord(ctx.db, run);
  const after = {
    hesaplar: hesaplar.map((account) => {
      // A balance is kept only beside an entered amount, and is null when the run gave no balance
      // for that code.
      const foreignAmount = plainAmount(account.accountCode, account.foreignAmount);
      return {
        ...account,
        foreignAmount,
        balance: foreignAmount && (balances.get(canonicalCode(account.accountCode)) ?? null),
      };
    }),
    secenekler: { ...VARSAYILAN_KUR_SECENEKLERI, ...secenekler },
  };
  // A save that changes nothing writes no setting, but is still audited, without a row.
  if (canonicalJson(before) !== canonicalJson(after)) {
    putSetting(ctx.repo, id, after, {
      reason: 'Kur değerlemesi döviz tutarları veya seçenekleri değiştirildi',
    });
    auditRecord(ctx, { table: 'settings', id, companyId: run.companyId, before, after });
  } else ctx.audit({ withoutRow: true });
  return { ok: true } as const;
}
