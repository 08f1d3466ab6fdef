/*
 * Registers the YMM screen under YMM_PATH as a route that asks for the read permission; the
 * dynamic import keeps the screen's code out of this module until it is needed.
 */
import { StampIcon } from 'lucide-react';
import { YMM_PATH } from '#shared/uyum/ymm/files.ts';
import type { RouteDefinition } from '../../app/routes/definitions.ts';
import { lazyScreen } from '../../app/routes/lazy-screen.ts';

export const YMM_ROUTES: readonly RouteDefinition[] = [
  {
    path: YMM_PATH,
    title: 'YMM Dosyası',
    section: 'destek',
    description:
      'Beyannamedeki Ar-Ge, teknokent, patent ve ihracat tutarlarının modül sonuçları ve belgelerle karşılaştırılması.',
    icon: StampIcon,
    permission: 'read',
    component: lazyScreen(() => import('./ymm-screen.tsx'), 'YmmDosyaPage'),
  },
];
