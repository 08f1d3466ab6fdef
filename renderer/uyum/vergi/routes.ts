/*
 * Builds the route list of the tax calculators: their centre, the saved calculations, and one
 * route for each entry of `VERGI_ARACLARI`. A tool added to that list gets its path, title and
 * description here without another edit.
 */
import { KAYITLI_HESAPLAR, toolPath, VERGI_MERKEZI } from '#shared/vergi/paths.ts';
import { VERGI_ARAC_TANIMLARI, VERGI_ARACLARI } from '#shared/vergi/tools.ts';
import type { RouteDefinition } from '../../app/routes/definitions.ts';
import { lazyScreen } from '../../app/routes/lazy-screen.ts';

/**
 * Spread first into each route, so a property written after it would win over the shared one.
 */
const PLACE = { group: 'mevzuat', section: 'hesaplayicilar', permission: 'read' } as const;

/**
 * The tool routes are hidden and share one screen module. Their loader calls `toolScreen(arac)`
 * and wraps the outcome as `page`, the export name that `lazyScreen` is told to take.
 */
export const VERGI_ROUTES: readonly RouteDefinition[] = [
  {
    ...PLACE,
    path: VERGI_MERKEZI,
    title: 'Vergi Hesaplayıcıları',
    description:
      'Kurumlar, gelir, geçici vergi, KDV, damga, MTV, amortisman ve teşvik hesapları; adımları ve yevmiye kayıtlarıyla.',
    component: lazyScreen(() => import('./centre-screen.tsx'), 'VergiHesaplayicilariPage'),
  },
  {
    ...PLACE,
    path: KAYITLI_HESAPLAR,
    title: 'Kayıtlı Vergi Hesaplamaları',
    description: 'Kaydedilen vergi hesapları: yeniden açın, rapor alın ya da arşivleyin.',
    component: lazyScreen(() => import('./saved-screen.tsx'), 'KayitliVergiHesaplariPage'),
  },
  ...VERGI_ARACLARI.map((arac) => ({
    ...PLACE,
    path: toolPath(arac),
    title: VERGI_ARAC_TANIMLARI[arac].ad,
    description: VERGI_ARAC_TANIMLARI[arac].aciklama,
    hidden: true,
    component: lazyScreen(
      async () => ({ page: (await import('./tool-screen.tsx')).toolScreen(arac) }),
      'page',
    ),
  })),
];
