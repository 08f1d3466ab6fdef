/*
 * Registers the service-export page at IHRAC_PATH under the 'read' permission. The screen is
 * loaded by dynamic import, and the string beside it must match the component's export name.
 */
import { GlobeIcon } from 'lucide-react';
import { IHRAC_PATH } from '#shared/tesvik/ihracat/values.ts';
import type { RouteDefinition } from '../../app/routes/definitions.ts';
import { lazyScreen } from '../../app/routes/lazy-screen.ts';

export const IHRACAT_ROUTES: readonly RouteDefinition[] = [
  {
    path: IHRAC_PATH,
    title: 'Hizmet İhracatı Desteği',
    section: 'istisna',
    description:
      'Hizmet ihracatı kazanç indirimi, Ticaret Bakanlığı destekleri, uluslararası Ar-Ge ve özel profiller.',
    icon: GlobeIcon,
    permission: 'read',
    component: lazyScreen(() => import('./ihracat-screen.tsx'), 'HizmetIhracatiPage'),
  },
];
