/*
 * Describes the tax and compliance module as one plain object: its identity and place in the
 * navigation, its help topics, the report codes it owns and its routes. Areas with a route list of
 * their own are spread in, two of them from outside this folder, and the remaining screens are
 * written out in place. Each of those passes lazyScreen an import function and the name of the
 * export to take from it, so lazyScreen decides when a screen's code is loaded. Renaming a page
 * component therefore means changing its name here too.
 */
import { ClipboardCheck } from 'lucide-react';
import { PAYROLL_REPORTS } from '#shared/bordro/reports.ts';
import { VERGI_ARAC_RAPOR_KODLARI } from '#shared/vergi/tools.ts';
import type { ModuleDefinition } from '../app/routes/definitions.ts';
import { lazyScreen } from '../app/routes/lazy-screen.ts';
import { MEVZUAT_ROUTES } from '../mevzuat/routes.ts';
import { DOVIZ_ROUTES } from '../tesvik/doviz/routes.ts';
import { BORDRO_ROUTES } from './bordro/routes.ts';
import { DENETIM_ROUTES } from './denetim/routes.ts';
import { TAKVIM_ROUTES } from './takvim/routes.ts';
import { VERGI_ROUTES } from './vergi/routes.ts';

/**
 * The reports are flattened from an object of codes and from a list of payroll reports, so a new
 * entry in either is picked up without an edit here. The written-out routes all ask for 'read';
 * stronger rights are asked for inside the screens, as the upload button of Mutabakat does with
 * 'import'. Screens with the same section belong together: 'kontroller' holds three of them, one
 * marked hidden though its path stays in the list. Parametreler sets its own group, 'mevzuat',
 * over the module's 'risk-uyum', while its path remains under /uyum. An obligation's ekran must
 * equal a registered path exactly, so changing a path can break that link.
 */
export const uyumModule: ModuleDefinition = {
  id: 'uyum',
  title: 'Vergi ve Uyum',
  group: 'risk-uyum',
  order: 4,
  icon: ClipboardCheck,
  helpTopics: ['uyum'],
  reports: [...Object.values(VERGI_ARAC_RAPOR_KODLARI), ...PAYROLL_REPORTS.map(({ code }) => code)],
  routes: [
    ...VERGI_ROUTES,
    ...DOVIZ_ROUTES,
    ...BORDRO_ROUTES,
    ...DENETIM_ROUTES,
    {
      path: '/uyum/risk-masasi',
      title: 'Risk Masası',
      ozet: {
        tur: 'baglam',
        secimeBagli: true,
        neOluyor: 'Bulgular tek listede.',
        bekliyor: 'En önemli bulgudan başlayın.',
      },
      section: 'risk-masasi',
      description: 'Bütün analiz ve kontrollerin bulguları; kabul, kapatma ve göreve dönüştürme.',
      permission: 'read',
      component: lazyScreen(() => import('./risk-masasi/risk-masasi-screen.tsx'), 'RiskMasasiPage'),
    },
    {
      path: '/uyum/kontroller',
      title: 'Kontroller',
      ozet: {
        tur: 'baglam',
        secimeBagli: true,
        neOluyor: 'Kural testleri tek sayfada.',
        bekliyor: 'Açık bulgusu olan kontrolü açın.',
      },
      section: 'kontroller',
      description: 'Uyum ve risk kontrolleri: Hesap risk, kapanış, TTK 376 ve Örtülü sermaye.',
      permission: 'read',
      component: lazyScreen(() => import('./kontroller/kontroller-screen.tsx'), 'KontrollerPage'),
    },
    {
      path: '/uyum/uyum-testleri',
      title: 'Uyum Testleri',
      section: 'kontroller',
      description: 'TTK 376, örtülü sermaye, finansman gider kısıtlaması, ihale yeterliği ve tecil.',
      permission: 'read',
      hidden: true,
      component: lazyScreen(() => import('./testler/uyum-testleri-screen.tsx'), 'UyumTestleriPage'),
    },
    {
      path: '/uyum/mutabakat',
      perCompany: true,
      title: 'Mutabakat',
      section: 'kontroller',
      description: 'e-Fatura listelerinin muavinle ve KDV beyanıyla karşılaştırılması; XML faturaları.',
      permission: 'read',
      component: lazyScreen(() => import('./mutabakat/mutabakat-screen.tsx'), 'MutabakatPage'),
    },
    {
      path: '/uyum/beyanname-analizi',
      title: 'Beyanname Analizi',
      section: 'beyanname',
      description:
        'Beyanname kayıtları, mizandan tahminler ve kurumlar vergisi ek tablolarının değerlendirmesi.',
      permission: 'read',
      component: lazyScreen(() => import('./beyanname/beyanname-analizi-screen.tsx'), 'BeyannameAnaliziPage'),
    },
    {
      path: '/uyum/tasdik/merkez',
      title: "49 No'lu Tebliğ Kontrolü",
      section: 'beyanname',
      description: 'İstisna ve indirimler için YMM tasdik raporu gerekip gerekmediği.',
      ozet: {
        neOluyor: 'Beyan edilen tutarlar tasdik eşikleriyle karşılaştırılır.',
        bekliyor: 'Tutarları girin ya da PDF’ten okutun, sonra değerlendirin.',
      },
      permission: 'read',
      component: lazyScreen(() => import('./tasdik/merkez-screen.tsx'), 'TasdikMerkezPage'),
    },
    {
      path: '/uyum/tasdik/kayitlar',
      title: 'Tasdik Kayıtları',
      section: 'beyanname',
      description: 'Kaydedilen tasdik kontrolleri ve son günleri.',
      ozet: {
        neOluyor: 'Kayıtlar kaydedildikleri günün sonucunu gösterir.',
        bekliyor: 'Tasdiki zorunlu kayıtların son günlerini izleyin.',
      },
      permission: 'read',
      component: lazyScreen(() => import('./tasdik/kayitlar-screen.tsx'), 'TasdikKayitlarPage'),
    },
    {
      path: '/uyum/tasdik/rehber',
      title: 'Tasdik Rehberi',
      section: 'rehberler',
      description: 'Tasdik kapsamı, eşikler ve süreler.',
      ozet: {
        neOluyor: 'Kapsam tabloları ve defterdeki eşikler.',
        bekliyor: 'Yeni yılın eşikleri duyurulunca Parametreler’e girin.',
      },
      permission: 'read',
      component: lazyScreen(() => import('./tasdik/rehber-screen.tsx'), 'TasdikRehberPage'),
    },
    {
      path: '/uyum/yasal-parametreler',
      title: 'Parametreler',
      group: 'mevzuat',
      section: 'hesaplayicilar',
      description:
        'Yasal parametreler: oran, tutar ve hadlerin tarihli sürümleri, paketler ve sektör verisi.',
      permission: 'read',
      component: lazyScreen(() => import('./parametreler/parametreler-screen.tsx'), 'YasalParametrelerPage'),
    },
    ...TAKVIM_ROUTES,
    ...MEVZUAT_ROUTES,
  ],
};
