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
      path: '/yonetim/yardim',
      title: 'Yardım',
      section: 'yardim',
      component: lazyScreen(() => import('../yardim/help-screen.tsx'), 'HelpScreen'),
    },
  ],
};
