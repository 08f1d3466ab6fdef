/*
 * Lists the routes of the investment centre, its tools and two neighbouring screens. The tool
 * routes are built from YATIRIM_KINDS, with path, title, description and screen each looked up by
 * kind. Screens load through dynamic imports, so listing the routes does not load their code.
 */
import type { RouteDefinition } from '#renderer/app/routes/definitions.ts';
import { lazyScreen, type Screen } from '#renderer/app/routes/lazy-screen.ts';
import {
  YATIRIM_CENTRE_ROUTE,
  YATIRIM_KIND_LABELS,
  YATIRIM_KINDS,
  YATIRIM_ROUTES,
  type YatirimKind,
} from '#shared/karar/yatirim/kinds.ts';
import { CENTRE_TEXT, CENTRE_TITLE, TOOL_TEXTS } from './texts.ts';

/**
 * Spread first into each route, so a route can override one of these by naming it afterwards.
 */
const PLACE = { group: 'mevzuat', section: 'hesaplayicilar', permission: 'read' } as const;

/**
 * The second argument must match the name of the module's export. The full record makes a kind
 * without a screen a compile error.
 */
const SCREENS: Readonly<Record<YatirimKind, Screen>> = {
  fizibilite: lazyScreen(() => import('./tools/fizibilite-screen.tsx'), 'FizibilitePage'),
  dcf: lazyScreen(() => import('./tools/dcf-screen.tsx'), 'DcfPage'),
  wacc: lazyScreen(() => import('./tools/wacc-screen.tsx'), 'WaccPage'),
  carpan: lazyScreen(() => import('./tools/carpan-screen.tsx'), 'CarpanPage'),
  temettu: lazyScreen(() => import('./tools/temettu-screen.tsx'), 'TemettuPage'),
  tahvil: lazyScreen(() => import('./tools/tahvil-screen.tsx'), 'TahvilPage'),
};

/**
 * Tool routes are marked hidden; the cards of MerkezPage link to them.
 */
export const yatirimRoutes: readonly RouteDefinition[] = [
  {
    ...PLACE,
    path: YATIRIM_CENTRE_ROUTE,
    title: CENTRE_TITLE,
    description: CENTRE_TEXT,
    component: lazyScreen(() => import('./merkez-screen.tsx'), 'MerkezPage'),
  },
  ...YATIRIM_KINDS.map((kind) => ({
    ...PLACE,
    path: YATIRIM_ROUTES[kind],
    title: YATIRIM_KIND_LABELS[kind],
    description: TOOL_TEXTS[kind],
    hidden: true,
    component: SCREENS[kind],
  })),
  {
    ...PLACE,
    path: '/karar/tahmin',
    title: 'Finansal Tahmin',
    description: 'Baz yıldan ve varsayımlardan gelecek yılların gelir tablosu ve bilançosu.',
    component: lazyScreen(() => import('../tahmin/tahmin-screen.tsx'), 'ForecastPage'),
  },
  {
    ...PLACE,
    path: '/karar/finans-sorgusu',
    title: 'Finans Sorgusu',
    description: 'Ödeme, taksit, çek ve teminat vadelerini kısa bir soruyla arayın.',
    component: lazyScreen(() => import('../sorgu/sorgu-screen.tsx'), 'FinanceQueryPage'),
  },
];
