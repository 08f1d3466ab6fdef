/*
 * Lists the routes of the payroll section, each joining a path and texts from the tool definitions
 * to a screen that is imported on demand. One helper gives them the same section, permission and
 * company setting.
 */
import { PAYROLL_CENTER_PATH, SGK_UYGUNLUK_PATH } from '#shared/bordro/kinds.ts';
import type { RouteDefinition } from '../../app/routes/definitions.ts';
import { lazyScreen } from '../../app/routes/lazy-screen.ts';
import { PAYROLL_CENTER, PAYROLL_TOOLS, SGK_WORKBENCH } from './tools.ts';

/**
 * Picks out only path, title and description, so other properties of a tool definition don't reach
 * the route.
 */
const route = (
  { path, title, description }: Pick<RouteDefinition, 'path' | 'title' | 'description'>,
  component: RouteDefinition['component'],
): RouteDefinition => ({
  path,
  title,
  description,
  component,
  section: 'bordro-sgk',
  permission: 'read',
  perCompany: true,
});

const { grossNet, yearly, bulk, severance, incentives, claims, historic } = PAYROLL_TOOLS;

/**
 * The second argument of `lazyScreen` is a string naming the module's export, so renaming a page
 * component means changing it here too. The nested group is built like the others and then copied
 * with `hidden: true`; moving a route out of it removes that flag.
 */
export const BORDRO_ROUTES: readonly RouteDefinition[] = [
  route(
    { path: PAYROLL_CENTER_PATH, ...PAYROLL_CENTER },
    lazyScreen(() => import('./centre-screen.tsx'), 'PayrollCenterPage'),
  ),
  route(
    grossNet,
    lazyScreen(() => import('./hesap/gross-net-screen.tsx'), 'GrossNetPage'),
  ),
  route(
    severance,
    lazyScreen(() => import('./hesap/severance-screen.tsx'), 'SeverancePage'),
  ),
  route(
    { path: SGK_UYGUNLUK_PATH, ...SGK_WORKBENCH },
    lazyScreen(() => import('./sgk/workbench-screen.tsx'), 'SgkUygunlukPage'),
  ),
  // These are opened from the centre.
  ...[
    route(
      yearly,
      lazyScreen(() => import('./hesap/yearly-screen.tsx'), 'YearlyPayrollPage'),
    ),
    route(
      bulk,
      lazyScreen(() => import('./hesap/bulk-screen.tsx'), 'BulkPayrollPage'),
    ),
    route(
      incentives,
      lazyScreen(() => import('./hesap/incentives-screen.tsx'), 'IncentivesPage'),
    ),
    route(
      claims,
      lazyScreen(() => import('./hesap/labor-claims-screen.tsx'), 'LaborClaimsPage'),
    ),
    route(
      historic,
      lazyScreen(() => import('./historic-screen.tsx'), 'HistoricParametersPage'),
    ),
  ].map((tool) => ({ ...tool, hidden: true })),
];
