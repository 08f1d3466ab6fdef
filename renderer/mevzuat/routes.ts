import { MEVZUAT_ANALIZ_ROUTE, MEVZUAT_DEGISIKLIKLER_ROUTE } from '#shared/mevzuat/yerler.ts';
import type { RouteDefinition } from '../app/routes/definitions.ts';
import { lazyScreen } from '../app/routes/lazy-screen.ts';

const PLACE = { group: 'mevzuat', section: 'takip', permission: 'read' } as const;

/** Legislation tracking; its operations belong to the compliance module. */
export const MEVZUAT_ROUTES: readonly RouteDefinition[] = [
  {
    ...PLACE,
    path: MEVZUAT_DEGISIKLIKLER_ROUTE,
    title: 'Mevzuat Değişiklikleri',
    description: 'Günlük tarama: izlenen kanunlarla ilgili Resmî Gazete başlıkları ve yeni özelgeler.',
    ozet: {
      neOluyor: 'Resmî Gazete ve özelgeler her gün taranır.',
      bekliyor: 'Bugünü “Şimdi denetle” ile tarayın.',
    },
    component: lazyScreen(() => import('./degisiklikler/degisiklikler-screen.tsx'), 'DegisikliklerPage'),
  },
  {
    ...PLACE,
    path: MEVZUAT_ANALIZ_ROUTE,
    title: 'Gazete Analizi',
    description: 'Resmî Gazete metnindeki değişiklik hükümleri: eski ve yeni metin, yürürlük, inceleme.',
    ozet: {
      neOluyor: 'Resmî Gazete metinleri değişiklik kartlarına ayrılır.',
      bekliyor: 'Bir PDF yükleyin ya da başlığın bağlantısını yapıştırın.',
    },
    component: lazyScreen(() => import('./analiz/gazete-analizi-screen.tsx'), 'GazeteAnaliziPage'),
  },
];
