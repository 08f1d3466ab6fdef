import type { RouteDefinition } from '../../app/routes/definitions.ts';
import { lazyScreen } from '../../app/routes/lazy-screen.ts';

export const KAPANIS_ROUTES: readonly RouteDefinition[] = [
  {
    path: '/analiz/karsilastirmalar',
    title: 'Karşılaştırmalar',
    group: 'risk-uyum',
    section: 'kontroller',
    description: 'Mizan, yevmiye, beyanname, ekstre, e-fatura ve mali tabloları birbiriyle karşılaştırır.',
    ozet: {
      neOluyor: 'Dönemin defterleri birbiriyle karşılaştırılıyor.',
      bekliyor: 'Fark çıkan karşılaştırmanın satırlarını inceleyin.',
      secimeBagli: true,
    },
    permission: 'read',
    component: lazyScreen(
      () => import('../karsilastirma/karsilastirmalar-screen.tsx'),
      'KarsilastirmalarPage',
    ),
  },
];
