/*
 * Registers the currency support page under its route; the dynamic import delays loading the
 * page's module until lazyScreen calls it, and the name given beside it has to match that module's
 * export.
 */
import { DOVIZ_DONUSUM_ROUTE } from '#shared/tesvik/doviz/yerler.ts';
import type { RouteDefinition } from '../../app/routes/definitions.ts';
import { lazyScreen } from '../../app/routes/lazy-screen.ts';

export const DOVIZ_ROUTES: readonly RouteDefinition[] = [
  {
    path: DOVIZ_DONUSUM_ROUTE,
    title: 'TCMB Döviz Dönüşüm Desteği',
    group: 'mevzuat',
    section: 'hesaplayicilar',
    permission: 'read',
    description: 'TCMB’ye satılan dövizin desteği: Ek-C pozisyonu, limitler, satışlar, belgeler ve ödemeler.',
    ozet: {
      neOluyor: 'Döviz satışlarının destek başvurusu hazırlanır ve izlenir.',
      bekliyor: 'Hazırlık dosyası açıp Ek-C bilgilerini girin.',
      secimeBagli: true,
    },
    component: lazyScreen(() => import('./doviz-screen.tsx'), 'DovizDonusumPage'),
  },
];
