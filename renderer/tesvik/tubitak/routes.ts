/*
 * Registers the TÜBİTAK screen as one route in the destek section, requiring the read permission.
 * The screen is imported lazily by its export name, so renaming TubitakPage means changing the
 * string here too.
 */
import { RocketIcon } from 'lucide-react';
import type { RouteDefinition } from '../../app/routes/definitions.ts';
import { lazyScreen } from '../../app/routes/lazy-screen.ts';

export const TUBITAK_ROUTES: readonly RouteDefinition[] = [
  {
    path: '/tesvik/destek/tubitak',
    title: 'TÜBİTAK Projeleri ve Destek Talepleri',
    section: 'destek',
    description:
      'TÜBİTAK dosyaları: başvuru, destek oranı, bütçe, dönem raporları, talepler, ödemeler ve nakit planı.',
    icon: RocketIcon,
    permission: 'read',
    component: lazyScreen(() => import('./tubitak-screen.tsx'), 'TubitakPage'),
  },
];
