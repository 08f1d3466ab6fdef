/*
 * Declares the audit risk screen and the guide as routes that ask for read permission. Each screen
 * sits behind a dynamic import, so its code isn't loaded along with this table.
 */
import type { ModuleDefinition } from '../../app/routes/definitions.ts';
import { lazyScreen } from '../../app/routes/lazy-screen.ts';

/**
 * The name given to lazyScreen must match the screen's export; renaming DenetimRiskiPage or
 * RehberPage means changing it here too.
 */
export const DENETIM_ROUTES: ModuleDefinition['routes'] = [
  {
    path: '/uyum/denetim-riski',
    title: 'Denetim riski',
    section: 'denetim-riski',
    description: 'VDK ve GİB bakışıyla dikkat puanları, inceleme göstergeleri, aksiyonlar ve gelen yazılar.',
    ozet: {
      tur: 'baglam',
      neOluyor: 'Kayıtlarınız bir müfettişin bakışıyla değerlendirilir.',
      bekliyor: 'Eksik verileri tamamlayın, yüksek bulgulardan başlayın.',
    },
    permission: 'read',
    component: lazyScreen(() => import('./denetim-riski-screen.tsx'), 'DenetimRiskiPage'),
  },
  {
    path: '/uyum/denetim-rehberi',
    title: 'Denetim Rehberi',
    section: 'rehberler',
    description: 'Risk analiz sistemleri, yazı gelince yapılacaklar ve senaryo kataloğu.',
    ozet: {
      neOluyor: 'İdarenin risk analizinde baktığı konular.',
      bekliyor: 'Yazı geldiyse ilgili başlığın adımlarını izleyin.',
    },
    permission: 'read',
    component: lazyScreen(() => import('./rehber-screen.tsx'), 'RehberPage'),
  },
];
