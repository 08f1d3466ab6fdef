/*
 * Describes the cash and payments module to the application: its place in the menu, its reports
 * and its screens. It holds data and loaders but no screen code, so the module can be listed
 * without importing the pages. Each route joins a path and its texts to a loader and the name of
 * the component to take from the loaded file. That name is a string, so renaming a page such as
 * DovizAcigiPage or OdemeYogunluguPage means changing it here as well.
 */
import { WalletIcon } from 'lucide-react';
import {
  BUGUN_DIKKAT_REPORT_CODE,
  FAIZ_KOMISYON_REPORT_CODE,
  GUNLUK_FINANS_REPORT_CODE,
  ODEME_TALEPLERI_REPORT_CODE,
  ODEME_YOGUNLUGU_REPORT_CODE,
  VADE_TAKVIMI_REPORT_CODE,
} from '#shared/nakit/report-codes.ts';
import type { ModuleDefinition } from '../app/routes/definitions.ts';
import { lazyScreen } from '../app/routes/lazy-screen.ts';

/**
 * Both cheque pages, received and written, live in one file, so their routes share this loader and
 * differ in the component name. It is a function, not a started import: nothing is fetched until
 * it is called. Calling it for the second page gives the module already loaded, as the runtime
 * keeps one instance of each. The other routes have a file each and write their loader in place.
 */
const chequeScreens = () => import('./cheques/cekler-screen.tsx');

/**
 * The id 'nakit' is also the module name that the task and item cards pass when they check
 * permissions, so the two must stay the same. Every route asks for 'read', which covers opening a
 * page; the cards check 'create' and 'edit' themselves for their buttons and row actions. Reports
 * and routes are separate lists and need not match one to one: the payment density page offers its
 * report with a code listed here, while the currency gap page has no report button. Each route's
 * ozet has two parts, what is going on and what is expected of the user, and both are filled in
 * throughout.
 */
export const nakitModule: ModuleDefinition = {
  id: 'nakit',
  title: 'Nakit ve ödemeler',
  group: 'nakit',
  order: 5,
  icon: WalletIcon,
  helpTopics: ['nakit'],
  reports: [
    GUNLUK_FINANS_REPORT_CODE,
    BUGUN_DIKKAT_REPORT_CODE,
    VADE_TAKVIMI_REPORT_CODE,
    ODEME_YOGUNLUGU_REPORT_CODE,
    FAIZ_KOMISYON_REPORT_CODE,
    ODEME_TALEPLERI_REPORT_CODE,
  ],
  routes: [
    {
      path: '/nakit/gunluk-finans',
      title: 'Günlük Finans',
      description: 'Bugünün ödemeleri, görevler, bakiyeler, beklenen tahsilatlar ve 30 gün sonu tahmini.',
      ozet: {
        neOluyor: 'Kredi vadeleri, bakiyeler ve beklenen tahsilatlar 30 günlük tahminde birleşir.',
        bekliyor: 'Yapılan ödemeyi satırın menüsünden kaydedin.',
      },
      permission: 'read',
      component: lazyScreen(() => import('./daily/gunluk-finans-screen.tsx'), 'GunlukFinansPage'),
    },
    {
      path: '/nakit/odeme-onaylari',
      title: 'Ödeme Onayları',
      description: 'Ödeme taleplerini onaylayın, reddedin ya da gerçekleştirin.',
      ozet: {
        neOluyor: 'Talepler hazırlanır, ikinci bir yetkili onaylar, sonra ödenir.',
        bekliyor: 'Bekleyen talebi satırın menüsünden sonuçlandırın.',
      },
      permission: 'read',
      component: lazyScreen(() => import('./approvals/odeme-onaylari-screen.tsx'), 'OdemeOnaylariPage'),
    },
    {
      path: '/nakit/bakiye-ve-bloke',
      title: 'Bakiye ve Bloke',
      description: 'Banka hesaplarının ve kasanın toplam, bloke ve serbest bakiyeleri.',
      ozet: {
        neOluyor: 'Her hesabın en yeni kaydı güncel bakiyesi sayılır.',
        bekliyor: 'Bakiyeleri en az haftada bir girin; eskisiyle tahmin yapılmaz.',
      },
      permission: 'read',
      component: lazyScreen(() => import('./balances/bakiye-screen.tsx'), 'BakiyeVeBlokePage'),
    },
    {
      path: '/nakit/ekstre',
      title: 'Ekstre ve Mutabakat',
      description: 'Banka ekstrelerini yükleyin, kayıtlarla eşleştirin ve sınıflayın.',
      ozet: {
        neOluyor: 'Banka hareketleri taksit, çek ve beklenen kalemlerle eşleşir.',
        bekliyor: 'Eşleşen satırların önerisini uygulayın; kalanları elle eşleştirin.',
      },
      permission: 'read',
      component: lazyScreen(() => import('./ekstre/ekstre-screen.tsx'), 'EkstrePage'),
    },
    {
      path: '/nakit/vade-takvimi',
      title: 'Vade Takvimi',
      description: 'Taksit, ürün, çek, poliçe, yenileme ve teminat vadeleri tek listede.',
      ozet: {
        neOluyor: 'Vadesi gelen bütün kayıtlar tarih sırasıyla listelenir.',
        bekliyor: 'Nakit çıkışı olan günler için bakiyeyi hazır edin.',
      },
      permission: 'read',
      component: lazyScreen(() => import('./periods/vade-takvimi-screen.tsx'), 'VadeTakvimiPage'),
    },
    {
      path: '/nakit/odeme-yogunlugu',
      title: 'Ödeme Yoğunluğu',
      description: 'Bir ayın ödemelerinin günlere dağılımı.',
      ozet: {
        neOluyor: 'Koyu günlerde daha çok ödeme vardır.',
        bekliyor: 'Ödemelerini görmek için bir güne tıklayın.',
      },
      permission: 'read',
      component: lazyScreen(() => import('./periods/odeme-yogunlugu-screen.tsx'), 'OdemeYogunluguPage'),
    },
    {
      path: '/nakit/doviz-acigi',
      title: 'Döviz Açığı',
      description: 'Her para biriminde ödemeler ile beklenen tahsilatların aylık farkı.',
      ozet: {
        neOluyor: 'Her para birimi yalnız kendi tahsilatıyla karşılaştırılır.',
        bekliyor: 'Karşılanacak fark olan aylar için döviz kaynağını planlayın.',
      },
      permission: 'read',
      component: lazyScreen(() => import('./periods/doviz-acigi-screen.tsx'), 'DovizAcigiPage'),
    },
    {
      path: '/nakit/faiz-ve-komisyonlar',
      title: 'Faiz ve Komisyonlar',
      description: 'Aylık faiz ve komisyon tahmini ile elle girilen banka ücretleri.',
      ozet: {
        neOluyor: 'Faiz ve komisyon, ürünlerin koşullarından ay ay tahmin edilir.',
        bekliyor: 'Hesabını görmek için bir tutara tıklayın.',
      },
      permission: 'read',
      component: lazyScreen(() => import('./financing/faiz-komisyon-screen.tsx'), 'FaizVeKomisyonlarPage'),
    },
    {
      path: '/nakit/alinan-cekler',
      title: 'Alınan Çekler',
      description: 'Müşterilerden alınan çekler; tahsil, ciro ve iade durumlarıyla.',
      ozet: {
        neOluyor: 'Portföydeki çekler vadesinde nakit planına tahsilat olarak girer.',
        bekliyor: 'Vadesi geçen çekin durumunu işleyin; planda sayılmaz.',
      },
      permission: 'read',
      component: lazyScreen(chequeScreens, 'AlinanCeklerPage'),
    },
    {
      path: '/nakit/yazilan-cekler',
      title: 'Yazılan Çekler',
      description: 'Şirketin yazdığı çekler ve vadeleri.',
      ozet: {
        neOluyor: 'Ödenmemiş çekler vadesinde nakit planına ödeme olarak girer.',
        bekliyor: 'Hesaptan çıkan çeki “Ödendi” olarak işaretleyin.',
      },
      permission: 'read',
      component: lazyScreen(chequeScreens, 'YazilanCeklerPage'),
    },
  ],
};
