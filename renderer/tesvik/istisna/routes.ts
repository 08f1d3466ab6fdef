import { KDV_ISTISNA_PATH } from '#shared/tesvik/istisna/catalogue.ts';
import type { RouteDefinition } from '../../app/routes/definitions.ts';
import { lazyScreen } from '../../app/routes/lazy-screen.ts';

const EXEMPTIONS = { section: 'istisna', permission: 'read' } as const;

export const ISTISNA_ROUTES: readonly RouteDefinition[] = [
  {
    ...EXEMPTIONS,
    path: KDV_ISTISNA_PATH,
    title: 'KDV İstisna Sihirbazları',
    description: 'Yazılım satışı, makine alımı, hizmet ihracı ve ithalatta KDV istisnası; makine izleme.',
    ozet: {
      neOluyor: 'KDV istisnası işlem işlem hesaplanıyor, istisnayla alınan makineler izleniyor.',
      bekliyor: 'Bir sihirbaz seçip hesaplayın ve sonucu kaydedin.',
    },
    component: lazyScreen(() => import('./kdv/kdv-screen.tsx'), 'KdvIstisnaPage'),
  },
];
