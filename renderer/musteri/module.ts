/*
 * Declares the customer module to the app: its place in the navigation, its help topic, its
 * reports and the routes of its screens. It holds data only. Each screen is wrapped in lazyScreen
 * around a dynamic import, so its code is loaded apart from this definition, and the icons and
 * report codes are the only things imported for use here. The paths double as addresses: setting
 * the location hash to one of them before the app renders opens that screen, which is how the
 * screen tests get to it.
 */
import {
  ContactIcon,
  FilesIcon,
  FolderOpenIcon,
  HandCoinsIcon,
  MailIcon,
  ScaleIcon,
  ScrollTextIcon,
  UserIcon,
} from 'lucide-react';
import {
  CARI_MUTABAKAT_REPORT_CODE,
  CARI_YASLANDIRMA_REPORT_CODE,
  MUSTERI_DOSYA_REPORT_CODE,
} from '#shared/rapor/codes.ts';
import type { ModuleDefinition } from '../app/routes/definitions.ts';
import { lazyScreen } from '../app/routes/lazy-screen.ts';

/**
 * The second argument of lazyScreen is the name of the export to take from the imported file, so
 * renaming a screen component means changing the string here too. The route of a single customer's
 * file is hidden because it needs to know which customer: it is opened with the id in the hash,
 * such as "/musteri/dosya?id=…&sekme=cari". Every route asks for the read permission alone;
 * actions that change data check their own right on the screen, as the aging view does with
 * "create" on "musteri" before linking a customer.
 */
export const musteriModule: ModuleDefinition = {
  id: 'musteri',
  title: 'Müşteri ve İstihbarat',
  group: 'musteri',
  order: 6,
  icon: ContactIcon,
  helpTopics: ['musteri'],
  reports: [MUSTERI_DOSYA_REPORT_CODE, CARI_YASLANDIRMA_REPORT_CODE, CARI_MUTABAKAT_REPORT_CODE],
  routes: [
    {
      path: '/musteri/dosyalar',
      title: 'Müşteri Dosyaları',
      description:
        'Müşteri kimlik kartları, istihbarat notları, departman görüşleri, limit ve riskler, mali özetler.',
      ozet: {
        neOluyor: 'Her müşterinin ve satıcının bilgileri tek dosyada toplanır.',
        bekliyor: 'Dosyasını açmak için bir satıra tıklayın.',
      },
      icon: FolderOpenIcon,
      permission: 'read',
      component: lazyScreen(() => import('./dosya/customers-screen.tsx'), 'CustomersPage'),
    },
    {
      path: '/musteri/dosya',
      title: 'Müşteri Dosyası',
      description: 'Seçili müşterinin kimlik kartı ve sekmeli dosyası.',
      hidden: true,
      icon: UserIcon,
      permission: 'read',
      component: lazyScreen(() => import('./dosya/file-screen.tsx'), 'CustomerFileRoute'),
    },
    {
      path: '/musteri/cari-yaslandirma',
      title: 'Cari Yaşlandırma ve Adat',
      description: 'Muavin yükleme, FIFO cari yaşlandırma, ortak cari adat ve defter – fatura mutabakatı.',
      ozet: {
        neOluyor: 'Muavindeki açık bakiyeler hareket tarihlerine göre yaşlandırılır.',
        bekliyor: 'Açık kalemlerini görmek için bir cariye tıklayın.',
      },
      icon: ScaleIcon,
      permission: 'read',
      component: lazyScreen(() => import('./muavin/ledger-screen.tsx'), 'LedgerPage'),
    },
    {
      path: '/musteri/cari-mutabakat',
      title: 'Mutabakat mektupları',
      description:
        'Dönem sonu cari mutabakat mektubu hazırlama (PDF ve Word), gönderim ve yanıt takibi, fark için görev.',
      icon: MailIcon,
      permission: 'read',
      component: lazyScreen(() => import('./mektup/letters-screen.tsx'), 'LettersPage'),
    },
    {
      path: '/musteri/tahsilat-plani',
      title: 'Tahsilat planı',
      description:
        'Müşterilerin verdiği tahsilat sözleri: kayıt, durum işleme (tahsil edildi, ertelendi, tutulmadı), söz tutma oranı ve 13 haftalık nakit planına besleme.',
      icon: HandCoinsIcon,
      permission: 'read',
      component: lazyScreen(() => import('./tahsilat/plan-screen.tsx'), 'CollectionPlanPage'),
    },
    {
      path: '/musteri/senetler',
      title: 'Senetler',
      description: 'Alacak ve borç senetleri: portföy, vade yaşlandırması ve dönem sonu reeskont.',
      icon: ScrollTextIcon,
      permission: 'read',
      component: lazyScreen(() => import('./senet/notes-screen.tsx'), 'NotesPage'),
    },
    {
      path: '/musteri/belgeler',
      title: 'Müşteri Belgeleri',
      description: 'Müşteri belgeleri: yükleme, önizleme, indirme ve arşiv.',
      ozet: {
        neOluyor: 'Bütün müşterilerin belgeleri tek listede durur.',
        bekliyor: 'Önizlemek için bir belgeye tıklayın.',
      },
      icon: FilesIcon,
      permission: 'read',
      component: lazyScreen(() => import('./belgeler/documents-screen.tsx'), 'DocumentsPage'),
    },
  ],
};
