/*
 * Registers the one screen at /tesvik/kurulus behind the read permission; lazyScreen finds it by
 * the export name 'KurulusPage', so renaming that export means changing the string here as well.
 */
import type { ModuleDefinition } from '../../app/routes/definitions.ts';
import { lazyScreen } from '../../app/routes/lazy-screen.ts';

export const KURULUS_ROUTES: ModuleDefinition['routes'] = [
  {
    path: '/tesvik/kurulus',
    title: 'Şirket Kuruluşu ve Yapılandırma',
    section: 'kurulus',
    description:
      'Şahıs, limited / anonim şirket, şube, merkez nakli, tür değişikliği, birleşme / bölünme ve sermaye artışı için kontrol listeleri.',
    ozet: {
      neOluyor: 'Kuruluş ve yapılandırma işleri adım adım izlenir.',
      bekliyor: 'Bir sihirbaz seçip süreci başlatın.',
    },
    permission: 'read',
    component: lazyScreen(() => import('./kurulus-screen.tsx'), 'KurulusPage'),
  },
];
