import type { CardLink } from '#shared/ozet/overview/card-state.ts';
import type { RunOfPeriod } from '../../../db/stores/analiz/analysis-runs.ts';
import type { CompanyRow } from '../../../db/stores/sirket/companies.ts';
import type { HandlerContext } from '../../../router/context.ts';

/** For whom and for which day the cards are built. */
export interface OverviewView {
  ctx: HandlerContext;
  asOf: string;
  companyId: string | null;
  /** No list stands for every company. */
  scope: readonly string[] | undefined;
  /** Of the scope, without archived ones. */
  companies: readonly CompanyRow[];
  /** Why a module is closed to the user; none for an open one. */
  closed: Readonly<Record<'nakit' | 'banka' | 'analiz' | 'uyum' | 'tesvik', string | null>>;
}

/** All of them keep single-entry books, whose summary stands in the place of an analysis. */
export const haveNoTrialBalance = (companies: OverviewView['companies']): boolean =>
  companies.length > 0 && companies.every(({ bookType }) => bookType !== null && bookType !== 'bilanco');

export const BOOK_SCREEN = '/analiz/defter-ozeti';

export type LatestRuns = ReadonlyMap<string, RunOfPeriod>;

/** How many records a card lists. */
export const ITEM_LIMIT = 5;

export const TODAY_LINK: CardLink = { path: '/nakit/gunluk-finans', search: { sekme: 'bugun' } };
