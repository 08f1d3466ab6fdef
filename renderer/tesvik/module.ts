import { Sprout } from 'lucide-react';
import type { ModuleDefinition } from '../app/routes/definitions.ts';

export const tesvikModule: ModuleDefinition = {
  id: 'tesvik',
  title: 'Teşvik ve Destek',
  group: 'tesvik',
  order: 9,
  icon: Sprout,
  helpTopics: ['tesvik'],
  reports: [],
  routes: [],
};
