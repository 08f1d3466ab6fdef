/*
 * Registers the lifecycle page for users with read permission. The screen is loaded lazily by the
 * name of its export, and the page's own summary links to this path, so renaming either means
 * changing both places.
 */
import { MilestoneIcon } from 'lucide-react';
import type { RouteDefinition } from '../../app/routes/definitions.ts';
import { lazyScreen } from '../../app/routes/lazy-screen.ts';

export const YASAM_ROUTES: readonly RouteDefinition[] = [
  {
    path: '/tesvik/yasam-dongusu',
    title: 'Yatırım Yaşam Döngüsü',
    section: 'yatirim',
    description:
      'Başvuru öncesi değerlendirmeler; teşvik belgelerinin aşamaları, olayları, makine listesi, destekleri, istihdamı ve E-TUYS hazırlığı.',
    icon: MilestoneIcon,
    permission: 'read',
    component: lazyScreen(() => import('./lifecycle-screen.tsx'), 'YasamDongusuPage'),
  },
];
