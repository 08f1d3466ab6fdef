/*
 * Builds the home overview for one user, company choice and day out of the stored records. viewOf
 * settles what the user may see, and that view is handed to the card builders, which dataCards
 * runs in groups with a yield after each of the first four. The finished cards go into a cache at
 * module level, shared by all callers, under a key made of the user's rights, the companies in
 * reach and the day. Access and menu visibility are worked out anew on each call and laid around
 * the cached cards. buildOzet passes the same generator to atOnce for callers that want the result
 * in one go.
 */
import type { ModuleId } from '#shared/access/modules.ts';
import { sectionAccess } from '#shared/access/section-access.ts';
import type { InputOf } from '#shared/contracts/define.ts';
import { type genelbakisOzet, namedCompanyOf } from '#shared/contracts/ozet/genelbakis.ts';
import { atOnce, type Steps } from '#shared/data/steps.ts';
import { localDateIso } from '#shared/dates/iso-date.ts';
import type { OverviewSummary } from '#shared/ozet/overview/cards.ts';
import {
  isMenuGroupEnabled,
  isMenuSectionEnabled,
  parseMenuOverrides,
} from '#shared/yonetim/interface/menu.ts';
import { latestRunsForCompanies } from '../../db/stores/analiz/analysis-runs.ts';
import { listCompanies } from '../../db/stores/sirket/companies.ts';
import { loadNakitData } from '../../nakit/records/cash-data.ts';
import { companyIdsInReach, type HandlerContext } from '../../router/context.ts';
import { readMenuConfig } from '../../yonetim/interface/menu-service.ts';
import { analysisCard, veriSagligiKarti } from './cards/analysis.ts';
import { covenantsCard, limitsCard } from './cards/bank.ts';
import { lockedCashCards, nakitCardsOf } from './cards/cash.ts';
import { incentivesCard } from './cards/incentives.ts';
import { mevzuatBugunKarti } from './cards/legislation.ts';
import { upcomingTaxDeadlines, vergiTakvimiKarti } from './cards/tax-calendar.ts';
import type { LatestRuns, OverviewView } from './cards/view.ts';
import { alertsCard, approvalsCard, tasksCard } from './cards/work.ts';
import { bulguDikkatOzeti } from './findings-attention.ts';
import { onboardingCard } from './onboarding.ts';
import { dataStateOf, ViewCache } from './view-cache.ts';

const GENEL_BAKIS_ONBELLEK_GORUNUM = 12;

/**
 * Settles the user's reach once, so that the cards agree on companies and day. Without a day in
 * the input, the local date of ctx.nowDate counts. An undefined scope is possible and differs from
 * an empty list; viewKey writes it as '*'.
 */
function viewOf(ctx: HandlerContext, input: InputOf<typeof genelbakisOzet>): OverviewView {
  const companyId = namedCompanyOf(input);
  const scope = companyIdsInReach(ctx, companyId);
  // A module's entry in closed holds the reason for the lock; the cards test it for truth and show
  // its text, so an open module must give a falsy value here.
  const reasonFor = (moduleId: ModuleId) => sectionAccess(ctx.user, moduleId).reason;
  return {
    ctx,
    companyId,
    scope,
    asOf: input.asOf ?? localDateIso(ctx.nowDate),
    companies: listCompanies(ctx.db, { companyIds: scope }),
    closed: {
      nakit: reasonFor('nakit'),
      banka: reasonFor('banka'),
      analiz: reasonFor('analiz'),
      uyum: reasonFor('uyum'),
      tesvik: reasonFor('tesvik'),
    },
  };
}

/** The cards that are read from the database: one line for each. In a large office each group takes its time. */
function* dataCards(view: OverviewView) {
  const { ctx, asOf, scope, companyId, companies, closed } = view;
  const companyIds = companies.map(({ id }) => id);
  // With analiz closed no run is read, and the empty map makes each lookup by company come back
  // undefined.
  const runs: LatestRuns = closed.analiz ? new Map() : latestRunsForCompanies(ctx.db, companyIds);
  // Worked out once because two cards need it: the maturities card takes the items, the tax
  // calendar the whole result.
  const deadlines = upcomingTaxDeadlines(view);
  // A bare yield hands control to whoever drives the generator, so a long build can be split
  // between groups. Data may change in the meantime.
  yield;
  const cash = closed.nakit
    ? lockedCashCards(closed.nakit, asOf)
    : nakitCardsOf(view, loadNakitData(ctx, asOf, scope), deadlines.items);
  yield;
  const books = {
    analysis: analysisCard(view, runs),
    covenants: covenantsCard(view, runs),
    veriSagligi: veriSagligiKarti(view),
  };
  yield;
  // Nobody can settle those of a company that has ended; they would stand first for good.
  const open = companies.filter(({ status }) => status !== 'kapali').map(({ id }) => id);
  // The list of open companies replaces the scope only if a company has ended: of 5 companies with
  // 1 'kapali', 4 ids are passed. Otherwise the scope goes on as it is, undefined included.
  const bugunDikkat = bulguDikkatOzeti(
    ctx,
    {
      companyScope: open.length < companies.length ? open : scope,
      companyId: companyId ?? undefined,
    },
    { tumOnemler: true },
  );
  yield;
  return {
    ...cash,
    ...books,
    limits: limitsCard(view),
    alerts: alertsCard(view),
    approvals: approvalsCard(view),
    tasks: tasksCard(view),
    onboarding: onboardingCard(view),
    bugunDikkat,
    mevzuatBugun: mevzuatBugunKarti(view),
    vergiTakvimi: vergiTakvimiKarti(view, deadlines),
    tesvik: incentivesCard(view),
  };
}
type DataCards = ReturnType<typeof dataCards> extends Steps<infer Cards> ? Cards : never;

const cachedCards = new ViewCache<DataCards>(GENEL_BAKIS_ONBELLEK_GORUNUM);

/**
 * Whatever changes the content of the cards for a user has to be in this key, or one view would be
 * served for another. The lists are sorted, so the same rights in another order give the same key.
 * The day is part of it, so a new day doesn't meet yesterday's cards.
 */
function viewKey({ ctx, scope, companyId, asOf }: OverviewView): string {
  const { id, role, permissions, modules } = ctx.requireUser();
  return JSON.stringify([
    id,
    role,
    permissions.toSorted(),
    modules.toSorted(),
    scope?.toSorted() ?? '*',
    companyId ?? 'all',
    asOf,
  ]);
}

/**
 * Needs both an open module and an enabled menu entry for each card. It stays out of the cached
 * cards, so a changed menu counts at the next call.
 */
function kartGorunur({ ctx, closed }: OverviewView): OverviewSummary['kartGorunur'] {
  const menu = parseMenuOverrides(readMenuConfig(ctx.db));
  return {
    bugunDikkat: !closed.uyum && isMenuSectionEnabled(menu, 'risk-uyum', 'risk-masasi'),
    mevzuatBugun: !closed.uyum && isMenuGroupEnabled(menu, 'mevzuat'),
    vergiTakvimi: !closed.uyum && isMenuGroupEnabled(menu, 'mevzuat'),
    tesvik: !closed.tesvik && isMenuGroupEnabled(menu, 'tesvik'),
    veriSagligi: !closed.analiz && isMenuGroupEnabled(menu, 'veri'),
  };
}

/** The overview without what the installation's running services tell. */
export type RecordsOverview = Omit<OverviewSummary, 'backup' | 'fx'>;

export const buildOzet = (ctx: HandlerContext, input: InputOf<typeof genelbakisOzet>): RecordsOverview =>
  atOnce(overviewInSteps(ctx, input));

export function* overviewInSteps(
  ctx: HandlerContext,
  input: InputOf<typeof genelbakisOzet>,
): Steps<RecordsOverview> {
  const view = viewOf(ctx, input);
  const { asOf, companyId, companies } = view;
  // The data state is taken before the first card is read. Taken after the steps, it could cover a
  // change that came in during a yield and that the earlier cards don't contain.
  const [key, state] = [viewKey(view), dataStateOf(ctx.db)];
  // On a hit the right side isn't evaluated, so no card is read and the generator finishes without
  // a yield.
  const cards = cachedCards.get(ctx.db, key) ?? cachedCards.keep(ctx.db, key, state, yield* dataCards(view));
  return {
    asOf,
    companyId,
    scope: companyId ? 'sirket' : 'tum',
    companyCount: companies.length,
    access: {
      nakit: sectionAccess(ctx.user, 'nakit'),
      banka: sectionAccess(ctx.user, 'banka'),
      analiz: sectionAccess(ctx.user, 'analiz'),
    },
    ...cards,
    kartGorunur: kartGorunur(view),
  };
}
