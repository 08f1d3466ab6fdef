/*
 * Declares the two technopark pages, projects and zone reporting, as route definitions that share
 * the 'arge' section and the read permission. Each screen module is imported lazily.
 */
import { Building2Icon, FileClockIcon } from 'lucide-react';
import { TEKNOKENT_PATHS } from '#shared/tesvik/teknokent/records.ts';
import type { RouteDefinition } from '../../app/routes/definitions.ts';
import { lazyScreen } from '../../app/routes/lazy-screen.ts';

/**
 * The second argument of lazyScreen names the component exported by the imported module, so
 * renaming 'TeknokentRaporPage' there means changing it here too.
 */
export const TEKNOKENT_ROUTES: readonly RouteDefinition[] = [
  {
    path: TEKNOKENT_PATHS.projeler,
    title: 'Teknokent Projeleri',
    section: 'arge',
    description:
      'Teknoloji geliştirme bölgesindeki projeler, gelir ve giderlerinin kapsamı, istisna kazanç ve vergi etkisi.',
    icon: Building2Icon,
    permission: 'read',
    component: lazyScreen(() => import('./projects-screen.tsx'), 'TeknokentProjelerPage'),
  },
  {
    path: TEKNOKENT_PATHS.raporlama,
    title: 'Bölge Raporlaması',
    section: 'arge',
    description: 'Yönetici şirkete verilecek raporların son günleri, taslakları ve portal kayıtları.',
    icon: FileClockIcon,
    permission: 'read',
    component: lazyScreen(() => import('./reports-screen.tsx'), 'TeknokentRaporPage'),
  },
];
