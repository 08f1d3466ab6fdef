/*
 * Declares the report module for the app's routing: its place in the navigation, its help topics
 * and three screens. It holds data only; the screens themselves are loaded through lazyScreen.
 */
import { FileText } from 'lucide-react';
import type { ModuleDefinition } from '../app/routes/definitions.ts';
import { lazyScreen } from '../app/routes/lazy-screen.ts';

/**
 * Each import sits inside an arrow function, so evaluating this object loads no screen code. The
 * string beside it has to match the name the screen's module exports. All three routes ask only
 * for "read"; the cards on the template screen ask for more on their own buttons, such as
 * "manageUsers" to save the brand and "edit" to save the report defaults.
 */
export const raporModule: ModuleDefinition = {
  id: 'rapor',
  title: 'Raporlar',
  group: 'rapor',
  order: 8,
  icon: FileText,
  helpTopics: ['rapor-merkez', 'rapor-zamanlanmis', 'rapor-sablon-ve-marka'],
  reports: ['sirketler-ve-donemler'],
  routes: [
    {
      path: '/rapor/merkez',
      title: 'Rapor Merkezi',
      description: 'Bütün raporları tek yerden üretin; kaydedilenleri bulun ve paylaşın.',
      ozet: {
        neOluyor: 'Bütün modüllerin raporları ve son kaydedilen dosyalar listelenir.',
        bekliyor: 'Bir rapor üretin ya da kaydedilen bir dosyayı paylaşın.',
      },
      permission: 'read',
      component: lazyScreen(() => import('./merkez/report-centre-screen.tsx'), 'ReportCentrePage'),
    },
    {
      path: '/rapor/zamanlanmis',
      title: 'Zamanlanmış Raporlar',
      ozet: {
        neOluyor: 'Her rapor, zamanlamayı oluşturan kullanıcının yetkileriyle üretilir.',
        bekliyor: 'Son sonucu başarılı olmayan zamanlamaları inceleyin.',
      },
      description: 'Her gün, hafta ya da ay kendiliğinden üretilen ve e-postayla gönderilen raporlar.',
      permission: 'read',
      component: lazyScreen(() => import('./zamanlanmis/schedules-screen.tsx'), 'ScheduledReportsPage'),
    },
    {
      path: '/rapor/sablon',
      title: 'Şablon ve Marka',
      ozet: {
        neOluyor: 'Buradaki ayarlar bundan sonra üretilen raporlara uygulanır.',
        bekliyor: 'Değişiklikten sonra örnek PDF ile görünümü denetleyin.',
      },
      description: 'Marka adı, logo, rapor varsayılanları, imza alanı ve rapor şablonları.',
      permission: 'read',
      component: lazyScreen(() => import('./sablon/template-screen.tsx'), 'TemplatesPage'),
    },
  ],
};
