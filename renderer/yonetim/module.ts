import { Settings } from 'lucide-react';
import type { ModuleDefinition } from '../app/routes/definitions.ts';
import { lazyScreen } from '../app/routes/lazy-screen.ts';

export const yonetimModule: ModuleDefinition = {
  id: 'yonetim',
  title: 'Yönetim',
  group: 'yonetim',
  order: 10,
  icon: Settings,
  helpTopics: ['yonetim'],
  reports: [],
  routes: [
    {
      path: '/yonetim/sirketler',
      title: 'Şirketler ve dönemler',
      section: 'tanimlar',
      permission: 'read',
      component: lazyScreen(() => import('./companies/companies-screen.tsx'), 'CompaniesPage'),
    },
    {
      path: '/yonetim/kullanicilar',
      title: 'Kullanıcılar ve Yetkiler',
      section: 'tanimlar',
      description: 'Kullanıcılar, rolleri, yetkileri, modülleri ve gördükleri şirketler.',
      permission: 'manageUsers',
      component: lazyScreen(() => import('./users/users-screen.tsx'), 'UsersPage'),
    },
    {
      path: '/veri/sirketler',
      title: 'Şirketler',
      group: 'veri',
      description: 'Şirketler, dönemleri ve dönemlerin hangi verisinin hazır olduğu.',
      permission: 'read',
      component: lazyScreen(() => import('./companies/health/sirketler-screen.tsx'), 'SirketlerPage'),
    },
    {
      path: '/yonetim/ayarlar',
      title: 'Ayarlar ve Hesabım',
      section: 'tanimlar',
      description: 'Görünüm, giriş güvenliği, profil ve iki faktörlü doğrulama.',
      component: lazyScreen(() => import('./settings/settings-screen.tsx'), 'SettingsScreen'),
    },
    {
      path: '/yonetim/moduller-ve-menu',
      title: 'Modüller ve menü',
      section: 'menu',
      description: 'Menüdeki başlıkları ve sekmeleri bütün kullanıcılar için açar ve kapatır.',
      component: lazyScreen(() => import('./menu/menu-screen.tsx'), 'MenuScreen'),
    },
    {
      path: '/yonetim/yedekleme',
      title: 'Yedekleme',
      section: 'kayitlar',
      description: 'Yedek alma, otomatik yedek ayarları ve yedekten geri yükleme.',
      permission: 'read',
      component: lazyScreen(() => import('./yedekleme/backup-screen.tsx'), 'BackupScreen'),
    },
    {
      path: '/yonetim/denetim-izi',
      title: 'Denetim izi',
      section: 'kayitlar',
      description: 'Kimin neyi ne zaman değiştirdiği, önceki ve sonraki değerleriyle.',
      permission: 'history',
      component: lazyScreen(() => import('./audit-trail/audit-trail-screen.tsx'), 'AuditTrailPage'),
    },
    {
      path: '/yonetim/sistem-durumu',
      title: 'Sistem Durumu',
      section: 'kayitlar',
      description: 'Sürüm, klasörler, denetim izi zinciri ve zamanlanmış işler.',
      component: lazyScreen(() => import('./system-status/system-status-screen.tsx'), 'SystemStatusPage'),
    },
    {
      path: '/yonetim/yardim',
      title: 'Yardım',
      section: 'yardim',
      component: lazyScreen(() => import('../yardim/help-screen.tsx'), 'HelpScreen'),
    },
    {
      path: '/yonetim/bilesen-galerisi',
      title: 'Bileşen galerisi',
      devOnly: true,
      component: lazyScreen(() => import('../galeri/gallery-screen.tsx'), 'GalleryScreen'),
    },
  ],
};
