/*
 * Registers the wizard's address, menu details and read permission. The screen module is passed as
 * an import function rather than imported here, and `'UygunlukPage'` must match an export of that
 * module.
 */
import { CompassIcon } from 'lucide-react';
import type { RouteDefinition } from '../../app/routes/definitions.ts';
import { lazyScreen } from '../../app/routes/lazy-screen.ts';

export const UYGUNLUK_ROUTES: readonly RouteDefinition[] = [
  {
    path: '/tesvik/uygunluk',
    perCompany: true,
    title: 'Uygunluk Sihirbazı',
    section: 'yatirim',
    description:
      'Planlanan yatırımın beş teşvik programına uygunluğu, katkı tutarları, eksik şartlar ve katkının bugünkü değeri.',
    icon: CompassIcon,
    permission: 'read',
    component: lazyScreen(() => import('./eligibility-screen.tsx'), 'UygunlukPage'),
  },
];
