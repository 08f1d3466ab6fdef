import { CalculatorIcon } from 'lucide-react';
import { DECISION_TRIALS_REPORT_CODE, YATIRIM_LIST_REPORT_CODE } from '#shared/rapor/codes.ts';
import type { ModuleDefinition } from '../app/routes/definitions.ts';
import { HESAP_ROUTES } from './hesap/routes.ts';
import { yatirimRoutes } from './yatirim/routes.ts';

export const kararModule: ModuleDefinition = {
  id: 'karar',
  title: 'Karar ve Yatırım',
  group: 'mevzuat',
  order: 7,
  icon: CalculatorIcon,
  helpTopics: ['karar'],
  reports: [DECISION_TRIALS_REPORT_CODE, YATIRIM_LIST_REPORT_CODE],
  routes: [...HESAP_ROUTES, ...yatirimRoutes].map((route) => ({ ...route, perCompany: true })),
};
