/*
 * Declares the administration area as plain data: its identity, its place in the menu, its reports
 * and its routes. The definition holds no screen code. Each route hands lazyScreen a function with
 * a dynamic import, so a screen's module is requested when that function runs and not when this
 * definition is read. Next to the import stands the name of the component wanted from that module,
 * given as a string, so renaming a screen component means changing it here too.
 */
import { Settings } from 'lucide-react';
import {
  AUDIT_ACTIONS_REPORT_CODE,
  AUDIT_USERS_REPORT_CODE,
  LEGACY_IMPORT_REPORT_CODE,
} from '#shared/rapor/codes.ts';
import { RELEASE_NOTES_ROUTE } from '#shared/yonetim/surum/release-notes-route.ts';
import type { ModuleDefinition } from '../app/routes/definitions.ts';
import { lazyScreen } from '../app/routes/lazy-screen.ts';

/**
 * Routes differ in the keys they leave out. The one under /veri/ names its own group, veri, and
 * has no section, although it is declared with this module. The settings, menu, system status,
 * help, release notes and gallery routes carry no permission key; the menu screen's texts, for
 * example, also address users who may only look. The jobs route is marked hidden and the gallery
 * devOnly, yet both have a path and a component like the others. The release notes path comes from
 * a shared constant, so it must not be typed out here a second time.
 */
export const yonetimModule: ModuleDefinition = {
  id: 'yonetim',
  title: 'Yönetim',
  group: 'yonetim',
  order: 10,
  icon: Settings,
  helpTopics: ['yonetim'],
  reports: [AUDIT_ACTIONS_REPORT_CODE, AUDIT_USERS_REPORT_CODE, LEGACY_IMPORT_REPORT_CODE],
  routes: [
    {
      path: '/yonetim/sirketler',
      title: 'Şirketler ve dönemler',
      ozet: {
        neOluyor: 'Seçili şirketin dönemleri listenin altındadır.',
        bekliyor: 'Şirketi ekleyin, sonra veri yükleyeceğiniz dönemi açın.',
      },
      section: 'tanimlar',
      permission: 'read',
      component: lazyScreen(() => import('./companies/companies-screen.tsx'), 'CompaniesPage'),
    },
    {
      path: '/yonetim/ay-kapanisi',
      title: 'Ay Kapanışı',
      section: 'tanimlar',
      description: 'Kesinleşen ayları değişikliğe kapatır ve gerekçeyle yeniden açar.',
      ozet: {
        neOluyor: 'Kapalı aya kayıt yazılamaz.',
        bekliyor: 'Kesinleşen ayın kilidine tıklayıp gerekçeyi yazın.',
      },
      permission: 'read',
      component: lazyScreen(() => import('./ay-kapanisi/ay-kapanisi-screen.tsx'), 'AyKapanisiPage'),
    },
    {
      path: '/yonetim/kullanicilar',
      title: 'Kullanıcılar ve Yetkiler',
      ozet: {
        neOluyor: 'Kimin hangi şirkette neyi yapabileceği burada belirlenir.',
        bekliyor: 'Programı kullanan herkese kendi hesabını açın; ayrılanın hesabını kapatın.',
      },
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
      ozet: {
        neOluyor: 'Hesabınıza ve bu kuruluma ait ayarlar sekmelere ayrılmıştır.',
        bekliyor: 'Değiştirmek istediğiniz ayarın sekmesini açın.',
      },
      section: 'tanimlar',
      description: 'Görünüm, giriş güvenliği, profil ve iki faktörlü doğrulama.',
      component: lazyScreen(() => import('./settings/settings-screen.tsx'), 'SettingsScreen'),
    },
    {
      path: '/yonetim/moduller-ve-menu',
      title: 'Modüller ve menü',
      ozet: {
        neOluyor: 'Kapatılan başlık bütün kullanıcıların menüsünden kalkar; verisi silinmez.',
        bekliyor: 'Kullanmadığınız başlıkları kapatın.',
      },
      section: 'menu',
      description: 'Menüdeki başlıkları ve sekmeleri bütün kullanıcılar için açar ve kapatır.',
      component: lazyScreen(() => import('./menu/menu-screen.tsx'), 'MenuScreen'),
    },
    {
      path: '/yonetim/yedekleme',
      title: 'Yedekleme',
      ozet: {
        neOluyor: 'Kurtarma parolası olmadan alınan yedek yalnız bu bilgisayarda açılır.',
        bekliyor: 'Arızaya karşı ikinci bir konum ve kurtarma parolası belirleyin.',
      },
      section: 'kayitlar',
      description: 'Yedek alma, otomatik yedek ayarları ve yedekten geri yükleme.',
      permission: 'read',
      component: lazyScreen(() => import('./yedekleme/backup-screen.tsx'), 'BackupScreen'),
    },
    {
      path: '/yonetim/eski-veri-aktarimi',
      title: 'Eski Veri Aktarımı',
      ozet: {
        neOluyor: 'Aktarımdan önce bugünkü verinin güvenlik kopyası alınır.',
        bekliyor: 'Eski yedeği seçin, önizlemeyi inceleyip uygulayın.',
      },
      section: 'kayitlar',
      description: 'Eski Orvane programının yedeğindeki kayıtları şirketlerinize aktarır.',
      permission: 'manageUsers',
      component: lazyScreen(() => import('./eski-veri/legacy-import-screen.tsx'), 'LegacyImportScreen'),
    },
    {
      path: '/yonetim/arsiv',
      title: 'Arşiv',
      section: 'kayitlar',
      description: 'Arşivdeki şirketler ve dönemler; geri alma ve boş olanları kalıcı silme.',
      permission: 'read',
      component: lazyScreen(() => import('./arsiv/arsiv-screen.tsx'), 'ArsivPage'),
    },
    {
      path: '/yonetim/denetim-izi',
      title: 'Denetim izi',
      ozet: {
        neOluyor: 'Erişebildiğiniz şirketlerin kayıtları, en yenisi üstte.',
        bekliyor: 'Önceki ve sonraki değerleri görmek için bir satırı açın.',
      },
      section: 'kayitlar',
      description: 'Kimin neyi ne zaman değiştirdiği, önceki ve sonraki değerleriyle.',
      permission: 'history',
      component: lazyScreen(() => import('./audit-trail/audit-trail-screen.tsx'), 'AuditTrailPage'),
    },
    {
      path: '/yonetim/sistem-durumu',
      title: 'Sistem Durumu',
      ozet: {
        neOluyor: 'Veri dosyasının ve programın kendiliğinden yaptığı işlerin son durumu.',
        bekliyor: 'Başarısız işin nedenini giderip yeniden çalıştırın.',
      },
      section: 'kayitlar',
      description: 'Sürüm, klasörler, denetim izi zinciri ve zamanlanmış işler.',
      component: lazyScreen(() => import('./system-status/system-status-screen.tsx'), 'SystemStatusPage'),
    },
    {
      path: '/yonetim/zamanlanmis-isler',
      title: 'Zamanlanmış İşler',
      ozet: {
        neOluyor: 'Yedek, kur ve alarm taraması gibi işler saatleri gelince kendiliğinden çalışır.',
        bekliyor: 'Başarısız işin nedenini giderip yeniden çalıştırın.',
      },
      section: 'kayitlar',
      hidden: true,
      description: 'Programın kendiliğinden yaptığı işlerin son çalışmaları; istenen işi hemen çalıştırma.',
      permission: 'read',
      component: lazyScreen(() => import('./system-status/jobs-screen.tsx'), 'JobsPage'),
    },
    {
      path: '/yonetim/yardim',
      title: 'Yardım',
      section: 'yardim',
      component: lazyScreen(() => import('../yardim/help-screen.tsx'), 'HelpScreen'),
    },
    {
      path: RELEASE_NOTES_ROUTE,
      title: 'Sürüm Notları',
      section: 'yardim',
      description: 'Programın her sürümündeki yenilikler.',
      component: lazyScreen(() => import('../surum/release-notes-screen.tsx'), 'SurumNotlariPage'),
    },
    {
      path: '/yonetim/bilesen-galerisi',
      title: 'Bileşen galerisi',
      devOnly: true,
      component: lazyScreen(() => import('../galeri/gallery-screen.tsx'), 'GalleryScreen'),
    },
  ],
};
