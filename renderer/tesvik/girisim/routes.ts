/*
 * Declares the three pages of this area for the application's router, all in the same section and
 * open with read permission. Each page is loaded through a dynamic import, so its code stays out
 * of this module. The paths come from the shared constants and are not spelled out here.
 */
import { LandmarkIcon, LightbulbIcon, RocketIcon } from 'lucide-react';
import { GIRIS_PATHS } from '#shared/tesvik/girisim/targets.ts';
import type { RouteDefinition } from '../../app/routes/definitions.ts';
import { lazyScreen } from '../../app/routes/lazy-screen.ts';

/**
 * The string given to each lazy screen must equal the name the imported module exports, so
 * renaming a page component means changing it here too.
 */
export const GIRISIM_ROUTES: readonly RouteDefinition[] = [
  {
    path: GIRIS_PATHS.girisimler,
    title: 'Teknogirişim ve Yatırımcı',
    section: 'arge',
    description: 'Girişimin finansmanı, yatırımcı indirimi, teknogirişim rozeti ve çalışana pay senedi.',
    icon: RocketIcon,
    permission: 'read',
    component: lazyScreen(() => import('./startup-screen.tsx'), 'GirisimlerPage'),
  },
  {
    path: GIRIS_PATHS.fikriHaklar,
    title: 'Patent ve Fikrî Haklar',
    section: 'arge',
    description: 'Patent, faydalı model, marka ve tasarımlar; gelirlerinin istisnası ve takip işleri.',
    icon: LightbulbIcon,
    permission: 'read',
    component: lazyScreen(() => import('./ip-screen.tsx'), 'FikriHaklarPage'),
  },
  {
    path: GIRIS_PATHS.yukumluluk,
    title: 'Girişim Sermayesi Yükümlülüğü',
    section: 'arge',
    description:
      '4691 ve 5746 sayılı kanunların girişim sermayesi yatırımı yükümlülüğü ve yapılan yatırımlar.',
    icon: LandmarkIcon,
    permission: 'read',
    component: lazyScreen(() => import('./obligation-screen.tsx'), 'YukumlulukPage'),
  },
];
