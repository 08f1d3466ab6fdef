import { Sprout } from 'lucide-react';
import { ISTISNA_REPORT_CODE } from '#shared/tesvik/istisna/catalogue.ts';
import type { ModuleDefinition } from '../app/routes/definitions.ts';
import { ISTISNA_ROUTES } from './istisna/routes.ts';

export const tesvikModule: ModuleDefinition = {
  id: 'tesvik',
  title: 'Teşvik ve Destek',
  group: 'tesvik',
  order: 9,
  icon: Sprout,
  helpTopics: ['tesvik'],
  reports: [ISTISNA_REPORT_CODE],
  routes: [...ISTISNA_ROUTES],
};
