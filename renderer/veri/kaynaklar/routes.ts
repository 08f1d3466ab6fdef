/*
 * Declares the routes of the data source and data health screens, each loaded lazily when its
 * component is needed.
 */
import type { RouteDefinition } from '../../app/routes/definitions.ts';
import { lazyScreen } from '../../app/routes/lazy-screen.ts';

/**
 * Each navAfter names the path an entry follows, so renaming a path means changing its followers
 * and the redirect too. The hidden entry keeps the older analysis path working by sending it to
 * the sources screen.
 */
export const KAYNAK_ROUTES: readonly RouteDefinition[] = [
  {
    path: '/veri/kaynaklar',
    title: 'Kaynaklar',
    group: 'veri',
    navAfter: '/veri/sirketler',
    description:
      'Muhasebe programına salt okunur bağlantı, yedek dosyası ve program klasörü; senkron ve çapraz kontrol.',
    permission: 'read',
    component: lazyScreen(() => import('./kaynaklar-screen.tsx'), 'KaynaklarPage'),
  },
  { path: '/analiz/veri-kaynaklari', title: 'Kaynaklar', hidden: true, redirect: { to: '/veri/kaynaklar' } },
  {
    path: '/veri/saglik',
    title: 'Veri Sağlığı',
    group: 'veri',
    navAfter: '/veri/kaynaklar',
    description: 'Hangi dönemin hangi verisi var, eksik ya da eski; veri uyarıları ve geçmeyen kontroller.',
    permission: 'read',
    component: lazyScreen(() => import('../saglik/veri-sagligi-screen.tsx'), 'VeriSagligiPage'),
  },
];
