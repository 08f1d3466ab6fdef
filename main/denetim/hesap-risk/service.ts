/*
 * Answers the hesapRisk calls and offers the account-risk report and run control to the rest of
 * the program. Long work is done in the prepare step, with pauses between its parts, and the
 * handler then only passes on what was prepared. scanRun serves both the scan call and the run
 * control and is the one path here that writes findings; the list and the account detail only
 * read. markOverdue has no prepare step and does its checks, its write and its audit record in one
 * go.
 */
import { setImmediate } from 'node:timers/promises';
import { hesapRiskBulgulari, isOfWholeCompany } from '#engine/bulgu/of-risk.ts';
import { hesapRiskCatalog } from '#engine/denetim/hesap-risk/catalog.ts';
import type { InputOf, ResultOf } from '#shared/contracts/define.ts';
import {
  type HesapRiskAccount,
  type HesapRiskDetail,
  type HesapRiskScan,
  hesapRiskHesap,
  hesapRiskHesaplar,
  hesapRiskKurallar,
  hesapRiskTarama,
  hesapRiskVadesiGecmisIsaretle,
} from '#shared/contracts/denetim/hesap-risk.ts';
import { orderedInSteps } from '#shared/data/list-order.ts';
import { withPauses } from '#shared/data/steps.ts';
import { ACCOUNT_PAGE_SIZE, accountsMatching } from '#shared/denetim/hesap-risk/account-filter.ts';
import { HESAPRISK_GENEL_ESIK, hesapRiskFormulaText } from '#shared/denetim/hesap-risk/scoring.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { readDecimal } from '#shared/text/display.ts';
import { requireRun } from '../../analiz/context/records.ts';
import { ofItsBooks } from '../../analiz/runs/result.ts';
import { writeViewFindingsAhead } from '../../bulgu/of-run.ts';
import { offerRunControl } from '../../bulgu/run-controls.ts';
import type { AnalysisRunRow } from '../../db/stores/analiz/analysis-runs.ts';
import { bookTypeOfPeriod } from '../../db/stores/analiz/book-types.ts';
import { findingKeysOf } from '../../db/stores/bulgu/findings.ts';
import { getSettingRow, putSetting } from '../../db/stores/settings.ts';
import { offerReports } from '../../rapor/definitions/registry.ts';
import type { HandlerContext } from '../../router/context.ts';
import { auditRecord } from '../../router/guards.ts';
import type { Router } from '../../router/router.ts';
import { companyOfRun, HESAP_RISK_OVERDUE_KEY, readOverdue368Mark } from './compute.ts';
import { hesapRiskReport } from './report.ts';
import { accountDetailDto, overdue368Dto, scanDto } from './views.ts';

export function registerHesapRiskHandlers(router: Router): void {
  // scanRun judges the whole run for the findings; firstPage then cuts down what the client
  // receives.
  router.handle(hesapRiskTarama, firstPage, {
    prepare: ({ runId }, ctx) => scanRun(requireRun(ctx, runId), ctx),
  });
  router.handle(hesapRiskHesaplar, (_input, _ctx, page: ResultOf<typeof hesapRiskHesaplar>) => page, {
    prepare: pageOfAccounts,
  });
  router.handle(hesapRiskHesap, (_input, _ctx, detail: HesapRiskDetail) => detail, {
    prepare: ({ runId, accountCode }, ctx) => accountDetail(requireRun(ctx, runId), accountCode, ctx),
  });
  router.handle(hesapRiskVadesiGecmisIsaretle, markOverdue);
  router.handle(hesapRiskKurallar, () => ({
    rules: hesapRiskCatalog(),
    formulaText: hesapRiskFormulaText(),
    generalThresholdBadge: HESAPRISK_GENEL_ESIK,
  }));
  offerReports(hesapRiskReport());
  offerRunControl({
    ad: 'Hesap risk taraması',
    // Two inputs of the scan that can change after the run was made: the book type of the period
    // and the version of the 368 mark. The version is undefined as long as no mark has been saved.
    okunan: ({ db, company, period }) => [
      bookTypeOfPeriod(db, company.id, period.id),
      getSettingRow(db, HESAP_RISK_OVERDUE_KEY(company.id, period.id))?.version,
    ],
    // scanRun has already written the findings, so the function it returns has nothing left to do.
    async hazirla(run, ctx) {
      await scanRun(run, ctx);
      return () => undefined;
    },
  });
}

/**
 * Builds a new object instead of shortening scan.accounts, because that array is shared with the
 * scan kept for the next pages. The summary still covers all accounts.
 */
const firstPage = (_input: unknown, _ctx: HandlerContext, scan: HesapRiskScan): HesapRiskScan => ({
  ...scan,
  accounts: scan.accounts.slice(0, ACCOUNT_PAGE_SIZE),
});

const ACCOUNT_VALUES = {
  hesap: ({ code, name }: HesapRiskAccount) => `${code} ${name}`,
  // balanceMinor carries no sign, so credit balances are negated for sorting: a 12,000 credit
  // counts as -1_200_000 and comes below every debit balance.
  bakiye: ({ balanceMinor, side }: HesapRiskAccount) => (side === 'alacak' ? -balanceMinor : balanceMinor),
  // The share arrives as text and is read back as a number; compared as text, "10" would come
  // before "9".
  pay: ({ exposureShare }: HesapRiskAccount) => readDecimal(exposureShare),
  puan: ({ score }: HesapRiskAccount) => score,
};

async function pageOfAccounts(
  { runId, offset, sira, ...filter }: InputOf<typeof hesapRiskHesaplar>,
  ctx: HandlerContext,
): Promise<ResultOf<typeof hesapRiskHesaplar>> {
  // While the state is unchanged this is the kept scan, so turning pages or changing the filter
  // doesn't judge the accounts again.
  const { accounts } = await withPauses(scanDto(ctx.db, requireRun(ctx, runId)), setImmediate);
  const ordered = orderedInSteps(accountsMatching(accounts, filter), sira, ACCOUNT_VALUES);
  const matching = await withPauses(ordered, setImmediate);
  // The total is taken before the cut. With two matches and offset 1, one account comes back and
  // the total is 2; an offset past the end gives an empty page with the right total.
  return { accounts: matching.slice(offset, offset + ACCOUNT_PAGE_SIZE), total: matching.length };
}

/**
 * Goes past the kept scan, which holds only list rows, and computes the run's result for the
 * evidence behind each hit.
 */
const accountDetail = async (run: AnalysisRunRow, accountCode: string, ctx: HandlerContext) =>
  ofItsBooks(run, await withPauses(accountDetailDto(ctx.db, run, accountCode), setImmediate));

const sourceType = 'hesap_risk';

/** Judges every account and records the hits. */
async function scanRun(run: AnalysisRunRow, ctx: HandlerContext): Promise<HesapRiskScan> {
  const scan = await withPauses(scanDto(ctx.db, run), setImmediate);
  const judged = hesapRiskBulgulari(scan);
  // Without a judgement nothing is written, so findings stored earlier stay as they are.
  if (!judged) return scan;
  // Of thousands of accounts that a rule couldn't judge only those count that it has found before.
  const told = new Set(findingKeysOf(ctx.db, run.companyId, sourceType));
  // Keys of the whole company pass in any case; an account's key passes only if a finding is
  // stored under it.
  const unjudged = judged.unjudged.filter((key) => isOfWholeCompany(key) || told.has(key));
  await writeViewFindingsAhead(ctx, run, { sourceType, items: judged.items, unjudged });
  return scan;
}

/**
 * Saves or lifts the overdue mark of the run's period. The mark belongs to company and period, not
 * to the run, so other runs of that period see it too.
 */
function markOverdue(
  { runId, overdue, note, reason, version }: InputOf<typeof hesapRiskVadesiGecmisIsaretle>,
  ctx: HandlerContext,
) {
  const run = requireRun(ctx, runId);
  const { companyId, periodId } = run;
  if (companyOfRun(ctx.db, run).status === 'arsiv')
    throw new ZvError('DOGRULAMA', 'Arşivdeki şirkete işaret konulamaz. Önce şirketi yeniden etkinleştirin.');
  const key = HESAP_RISK_OVERDUE_KEY(companyId, periodId);
  const current = readOverdue368Mark(ctx.db, run);
  // Guards against overwriting someone else's change: the caller must send the version it last
  // saw. This comes before the sameness check, so a stale caller learns the current state and
  // isn't merely told that nothing changed.
  if (current.version !== version)
    throw new ZvError(
      'SURUM_CAKISMASI',
      '368 işareti başka bir oturumda değişti; hesap ayrıntısını yenileyip yeniden deneyin.',
      { table: 'settings', id: key, current },
    );
  // Flag and note must both be equal to count as unchanged, so a new note on an existing mark can
  // be saved.
  if (current.marked === overdue && current.note === note)
    throw new ZvError('DOGRULAMA', '368 işareti zaten bu durumda; değişiklik yapılmadı.');
  putSetting(ctx.repo, key, { overdue, note, markedAt: ctx.now, markedBy: ctx.repo.userId }, { reason });
  // The before values come from the mark read ahead of putSetting.
  auditRecord(ctx, {
    table: 'settings',
    id: key,
    companyId,
    reason,
    before: { overdue: current.marked, note: current.note },
    after: { overdue, note },
  });
  // Reads the setting again, so the answer carries the new version that the next change has to
  // send.
  return overdue368Dto(ctx.db, run);
}
