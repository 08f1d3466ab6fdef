/*
 * Routes of the investment incentive section, whose screens are imported dynamically when needed.
 * The second argument of lazyScreen is the export's name as a string, so renaming a page component
 * means changing it here too. Links add their parameters, such as belge or sekme, to these paths.
 */
import { BadgePercentIcon, ScrollTextIcon } from 'lucide-react';
import type { RouteDefinition } from '../../app/routes/definitions.ts';
import { lazyScreen } from '../../app/routes/lazy-screen.ts';

export const YATIRIM_ROUTES: readonly RouteDefinition[] = [
  {
    path: '/tesvik/belgeler',
    title: 'Teşvik Belgeleri ve DİİB',
    section: 'yatirim',
    description:
      'Yatırım teşvik belgeleri, harcamaları ve hak edilen katkı; dahilde işleme izin belgelerinin taahhütleri.',
    icon: ScrollTextIcon,
    permission: 'read',
    component: lazyScreen(() => import('./belge/certificates-screen.tsx'), 'TesvikBelgeleriPage'),
  },
  {
    path: '/tesvik/katki-defteri',
    title: 'Katkı Kullanım Defteri',
    section: 'yatirim',
    description:
      'Yatırıma katkının dönem dönem indirimli kurumlar vergisiyle kullanımı, kalan hak ve beyan rehberi.',
    icon: BadgePercentIcon,
    permission: 'read',
    component: lazyScreen(() => import('./katki/ledger-screen.tsx'), 'KatkiDefteriPage'),
  },
];
