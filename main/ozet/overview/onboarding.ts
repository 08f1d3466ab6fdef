/*
 * Builds the first-steps card for administrators and lets them hide it or show it again. The card
 * is derived from the records at each call; only its dismissal is stored, as one setting for the
 * whole installation. Both handlers lead to the same function, which checks the role, writes the
 * setting and records the change, and the card reads that setting back.
 */
import { z } from 'zod';
import { ADMIN_ROLES } from '#shared/access/roles.ts';
import { genelbakisBaslangicGizle, genelbakisBaslangicGoster } from '#shared/contracts/ozet/genelbakis.ts';
import { validOn } from '#shared/dates/span.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import type { OverviewSummary } from '#shared/ozet/overview/cards.ts';
import { oneOfEachCode } from '#shared/parametre/ledger/one-of-each-code.ts';
import { SETTING_KEYS } from '#shared/settings/setting-keys.ts';
import { isMenuGroupEnabled, parseMenuOverrides } from '#shared/yonetim/interface/menu.ts';
import type { Db } from '../../db/connection.ts';
import { countCompletedAnalysisRuns } from '../../db/stores/analiz/analysis-runs.ts';
import { firstRecordsOf } from '../../db/stores/ozet/first-steps.ts';
import { listUsableLegalParameters } from '../../db/stores/parametre/legal-parameters.ts';
import { getSetting, putSetting } from '../../db/stores/settings.ts';
import { lastSuccessfulBackup } from '../../db/stores/yedek/backup-log.ts';
import type { HandlerContext } from '../../router/context.ts';
import { auditRecord } from '../../router/guards.ts';
import type { Router } from '../../router/router.ts';
import { readMenuConfig } from '../../yonetim/interface/menu-service.ts';
import { BOOK_SCREEN, haveNoTrialBalance, type OverviewView } from './cards/view.ts';

const ONBOARDING_DISMISSED_KEY = SETTING_KEYS.onboardingDismissed;

/**
 * Checks only the flag, since the stored value also holds when and by whom it was changed.
 */
const dismissal = z.object({ dismissed: z.boolean() });

/**
 * The two routes differ in nothing but the flag they pass; their input isn't used.
 */
export function registerOnboardingHandlers(router: Router): void {
  router.handle(genelbakisBaslangicGizle, (_input, ctx) => setDismissed(ctx, true));
  router.handle(genelbakisBaslangicGoster, (_input, ctx) => setDismissed(ctx, false));
}

function setDismissed(ctx: HandlerContext, dismissed: boolean) {
  const user = ctx.requireUser();
  // Checked before anything is read or written, so a refused user leaves neither a setting nor an
  // audit record.
  if (!ADMIN_ROLES.includes(user.role))
    throw new ZvError(
      'YETKI_YOK',
      `Başlangıç kartını yalnız program sahibi veya yönetici ${dismissed ? 'gizleyebilir' : 'gösterebilir'}.`,
    );
  // Must be read before the setting is written, or the audit record would show the new value on
  // both sides.
  const before = getSetting(ctx.db, ONBOARDING_DISMISSED_KEY);
  const after = { dismissed, at: ctx.now, by: user.id };
  putSetting(ctx.repo, ONBOARDING_DISMISSED_KEY, after, {
    reason: dismissed ? 'Başlangıç kartı gizlendi.' : 'Başlangıç kartı yeniden gösterildi.',
  });
  auditRecord(ctx, { table: 'settings', id: ONBOARDING_DISMISSED_KEY, before, after });
  return { dismissed };
}

/** Counts what the ledger's screen lists: one version of each code. */
function parameterState(db: Db, asOf: string): { done: boolean; detail: string | null } {
  const usable = listUsableLegalParameters(db);
  // Only an empty ledger leaves the step undone.
  if (!usable.length) return { done: false, detail: 'Parametreler defteri boş; resmî paketi içe aktarın.' };
  // Parameters still to be verified don't undo the step: three of them give `done: true` with a
  // detail that names the number. The validity test is passed along so that the choice among
  // versions of a code can depend on the given day.
  const { length } = oneOfEachCode(usable, (version) => validOn(version, asOf)).filter(
    ({ status }) => status === 'dogrulanmali',
  );
  return {
    done: true,
    detail: length
      ? `${length} parametrenin kaynağı belirsiz (Doğrulanmalı); listeden gözden geçirin.`
      : null,
  };
}

export function onboardingCard({ ctx, companies, asOf }: OverviewView): OverviewSummary['onboarding'] {
  // Other roles get no card at all, and nothing is read for them.
  if (!ADMIN_ROLES.includes(ctx.requireUser().role)) return null;
  const { db } = ctx;
  const companyIds = companies.map(({ id }) => id);
  // One lookup answers several steps below, limited to the companies in view.
  const has = firstRecordsOf(db, companyIds);
  const menu = parseMenuOverrides(readMenuConfig(db));
  // Either menu group is enough to keep the bank and cash step; with both switched off it
  // disappears instead of staying undone.
  const keepsCash = isMenuGroupEnabled(menu, 'nakit') || isMenuGroupEnabled(menu, 'banka');
  // Companies that all keep single-entry books get the book steps in place of trial balance and
  // analysis. An empty company list counts as not being so, and therefore a new installation sees
  // the trial balance steps. The backup step looks at the whole installation, not at the
  // companies. A dismissal that is absent or can't be parsed counts as not dismissed, which shows
  // the card.
  return {
    steps: [
      { id: 'donem', title: 'Şirket ve dönem açıldı', done: has.period, route: '/veri/sirketler' },
      ...(haveNoTrialBalance(companies)
        ? ([
            { id: 'defter', title: 'Defter kayıtları girildi', done: has.bookEntry, route: BOOK_SCREEN },
            { id: 'defter_ozeti', title: 'Hesap özeti kaydedildi', done: has.bookRun, route: BOOK_SCREEN },
          ] as const)
        : ([
            { id: 'veri', title: 'Mizan yüklendi', done: has.trialBalance, route: '/veri/belge-yukle' },
            {
              id: 'analiz',
              title: 'Analiz çalıştırıldı',
              done: countCompletedAnalysisRuns(db, { companyIds, periodId: null }) > 0,
              route: '/veri/calistirmalar',
            },
          ] as const)),
      {
        id: 'parametre',
        title: 'Yasal parametrelerin durumunu gözden geçir',
        ...parameterState(db, asOf),
        route: '/uyum/yasal-parametreler',
      },
      ...(keepsCash
        ? [
            {
              id: 'banka_nakit',
              title: 'Banka ve nakit kayıtları girildi',
              done: has.bankOrCash,
              route: '/nakit/bakiye-ve-bloke',
            } as const,
          ]
        : []),
      {
        id: 'yedek',
        title: 'Yedek alındı',
        done: lastSuccessfulBackup(db) !== undefined,
        route: '/yonetim/yedekleme',
      },
    ],
    dismissed: dismissal.safeParse(getSetting(db, ONBOARDING_DISMISSED_KEY)).data?.dismissed ?? false,
  };
}
