/*
 * Declares the financial analysis module as data: its menu entry, the report codes it offers and
 * the routes it owns. Screens are given as dynamic imports, so a screen's code is asked for
 * through lazyScreen rather than pulled in with this list. Two further route lists, for data
 * sources and for closing, are spread in at the end and become part of the same module. Some
 * routes name their own group and so differ from the module's, and some paths start with /veri or
 * /nakit although they are registered here.
 */
import { ChartColumn } from 'lucide-react';
import {
  DONEM_KARSILASTIRMA_REPORT_CODE,
  GELIR_PLANI_REPORT_CODE,
  KONSOLIDASYON_REPORT_CODE,
  SIRKETLER_ARASI_REPORT_CODE,
  YONETIM_BILANCOSU_REPORT_CODE,
} from '#shared/kapanis/grup/names.ts';
import { NAKIT_PLANI_REPORT_CODE } from '#shared/nakit/report-codes.ts';
import {
  ENFLASYON_ETKI_REPORT_CODE,
  GENEL_DEGERLENDIRME_REPORT_CODE,
  GENEL_OZET_REPORT_CODE,
  KAPANIS_KONTROL_REPORT_CODE,
  ORANLAR_REPORT_CODE,
  SAGLIK_SKORU_REPORT_CODE,
  SEKTOR_KIYAS_REPORT_CODE,
} from '#shared/rapor/codes.ts';
import type { ModuleDefinition } from '../app/routes/definitions.ts';
import { lazyScreen } from '../app/routes/lazy-screen.ts';
import { KAYNAK_ROUTES } from '../veri/kaynaklar/routes.ts';
import { KAPANIS_ROUTES } from './kapanis/routes.ts';

/**
 * Made once and used by three routes: /analiz/defter-ozeti directly, and the two hidden ones
 * through ofBookType. All three therefore share one component, and a change to the summary screen
 * reaches each of them. The second argument is the name of the export to take from the imported
 * file; it is a plain string, so renaming the page means changing it here as well.
 */
const defterOzeti = lazyScreen(() => import('./defter/defter-ozeti-page.tsx'), 'DefterOzetiPage');

/** Other screens lead to the summary by the kind of book; the menu has it once. */
const ofBookType = {
  section: 'mali-tablolar',
  permission: 'read',
  hidden: true,
  component: defterOzeti,
} as const;

/**
 * Paths are the contract with the rest of the program: links, the redirect from /analiz/bilanco
 * and navAfter refer to screens by these strings, so a renamed path must be changed wherever it is
 * used. The redirect entry has no component or permission of its own and sends the user to
 * /analiz/mali-tablolar. The entries that spread ofBookType supply just a path and a title; since
 * the spread comes last, adding either field to that object would override theirs. A new report
 * code belongs in reports, separately from any route that shows it.
 */
export const analizModule: ModuleDefinition = {
  id: 'analiz',
  title: 'Finansal Analiz',
  group: 'analiz',
  order: 3,
  icon: ChartColumn,
  helpTopics: ['analiz'],
  reports: [
    GENEL_OZET_REPORT_CODE,
    ORANLAR_REPORT_CODE,
    SAGLIK_SKORU_REPORT_CODE,
    GENEL_DEGERLENDIRME_REPORT_CODE,
    SEKTOR_KIYAS_REPORT_CODE,
    KAPANIS_KONTROL_REPORT_CODE,
    ENFLASYON_ETKI_REPORT_CODE,
    NAKIT_PLANI_REPORT_CODE,
    DONEM_KARSILASTIRMA_REPORT_CODE,
    KONSOLIDASYON_REPORT_CODE,
    SIRKETLER_ARASI_REPORT_CODE,
    YONETIM_BILANCOSU_REPORT_CODE,
    GELIR_PLANI_REPORT_CODE,
  ],
  routes: [
    {
      path: '/analiz/genel-ozet',
      title: 'Genel Özet',
      description: 'Göstergeler, en önemli bulgular, teşhis ve tedavi planı tek sayfada.',
      permission: 'read',
      component: lazyScreen(() => import('./genel-ozet/genel-ozet-screen.tsx'), 'GenelOzetPage'),
    },
    {
      path: '/analiz/mali-tablolar',
      title: 'Bilanço, Gelir ve Nakit Akım',
      section: 'mali-tablolar',
      description: 'Seçili dönemin bilançosu, gelir tablosu ve nakit akım tablosu, hesabına kadar.',
      permission: 'read',
      component: lazyScreen(() => import('./statements/mali-tablolar-screen.tsx'), 'MaliTablolarPage'),
    },
    {
      path: '/analiz/yevmiye-kasa',
      title: 'Yevmiye ve Kasa Analizi',
      ozet: {
        neOluyor: 'Dönemin yevmiye satırları mizanla karşılaştırılır, kasa gün gün izlenir.',
        bekliyor: 'Farkı olan hesapları ve kasanın eksiye düştüğü günleri inceleyin.',
        secimeBagli: true,
      },
      section: 'mali-tablolar',
      description: 'Aktarılan yevmiyenin fişleri, kasanın günlük bakiyesi ve mizanla tutarlılık.',
      permission: 'read',
      component: lazyScreen(() => import('./yevmiye/yevmiye-kasa-screen.tsx'), 'YevmiyeKasaPage'),
    },
    {
      path: '/analiz/defter-ozeti',
      title: 'Defter Özeti',
      section: 'mali-tablolar',
      description: 'Bilanço esasına göre defter tutmayan mükellefin gelir, gider, kazanç ve vergi özeti.',
      permission: 'read',
      component: defterOzeti,
    },
    {
      path: '/analiz/oranlar',
      title: 'Oranlar ve Yorumlar',
      section: 'oranlar',
      description:
        '28 oran, bantları ve yorumları; DuPont, çalışma sermayesi, ek oranlar ve sektör kayıtları.',
      permission: 'read',
      component: lazyScreen(() => import('./oranlar/oranlar-screen.tsx'), 'OranlarPage'),
    },
    {
      path: '/analiz/saglik-skoru',
      title: 'Sağlık ve Güven Skoru',
      section: 'oranlar',
      description: 'Finansal sağlık puanı, en etkili hamleler, veri güven skoru ve Beneish M-skoru.',
      permission: 'read',
      component: lazyScreen(() => import('./skor/saglik-skoru-screen.tsx'), 'SaglikSkoruPage'),
    },
    {
      path: '/analiz/sektor-kiyas',
      title: 'Sektör Kıyası',
      section: 'oranlar',
      description: 'Şirketin oranları sektörünün medyanı ve çeyrekleriyle yan yana.',
      permission: 'read',
      component: lazyScreen(() => import('./sektor/sektor-kiyas-screen.tsx'), 'SektorKiyasPage'),
    },
    { path: '/analiz/isletme-ozeti', title: 'İşletme Hesabı Özeti', ...ofBookType },
    { path: '/analiz/serbest-meslek-ozeti', title: 'Serbest Meslek Kazanç Özeti', ...ofBookType },
    { path: '/analiz/bilanco', title: 'Bilanço', redirect: { to: '/analiz/mali-tablolar' } },
    {
      path: '/analiz/kapanis-kontrol',
      title: 'Kapanış Kontrol Listesi',
      group: 'risk-uyum',
      section: 'kontroller',
      description: 'Amortisman, karşılık, reeskont ve diğer kapanış kayıtları mizanda görünüyor mu?',
      permission: 'read',
      component: lazyScreen(() => import('./kapanis/kapanis-kontrol-screen.tsx'), 'KapanisKontrolPage'),
    },
    {
      path: '/analiz/enflasyon-etkisi',
      title: 'Enflasyon Muhasebesi Etkisi',
      ozet: {
        neOluyor: 'Düzeltmenin etkisi mizandan tahmin edilir; kayıt yerine geçmez.',
        bekliyor: 'Tahmini etkiyi yapılan düzeltme kayıtlarıyla karşılaştırın.',
        secimeBagli: true,
      },
      group: 'risk-uyum',
      section: 'kontroller',
      description:
        'Enflasyon düzeltmesinin mizandaki izleri, parasal kalemler ve düzeltmenin tahmini etkisi.',
      permission: 'read',
      component: lazyScreen(() => import('./enflasyon/enflasyon-etkisi-screen.tsx'), 'EnflasyonEtkisiPage'),
    },
    {
      path: '/veri/belge-yukle',
      title: 'Belge yükle',
      group: 'veri',
      description: 'Mizan, mali tablo ve beyanname dosyalarını yükler, denetler ve analiz eder.',
      permission: 'read',
      component: lazyScreen(() => import('../veri/belge-yukle/belge-yukle-screen.tsx'), 'BelgeYuklePage'),
    },
    {
      path: '/analiz/kurulum-sihirbazi',
      title: 'Kurulum Sihirbazı',
      ozet: {
        neOluyor: 'Kaldığınız adım saklanır.',
        bekliyor: 'Adımları izleyin; sonunda verinizi getireceğiniz ekran açılır.',
      },
      group: 'veri',
      description: 'Şirketi ve dönemi seçer, verinin nereden geleceğini belirler.',
      permission: 'read',
      component: lazyScreen(() => import('../kurulum/setup-wizard-screen.tsx'), 'KurulumSihirbaziPage'),
    },
    {
      path: '/veri/ice-aktarma-gecmisi',
      title: 'İçe Aktarma Geçmişi',
      ozet: {
        neOluyor: 'Aynı dosya ya da aynı satır ikinci kez aktarılmaz.',
        bekliyor: 'Bir dosyayı yeniden aktarmak için önceki işlemini iptal edin.',
        secimeBagli: true,
      },
      group: 'veri',
      description: 'Tablolardan aktarılan dosyalar; iptal edilenin dosyası yeniden aktarılabilir.',
      permission: 'read',
      hidden: true,
      component: lazyScreen(
        () => import('../veri/ice-aktarma/import-history-screen.tsx'),
        'IceAktarmaGecmisiPage',
      ),
    },
    {
      path: '/nakit/nakit-plani',
      title: '13 Haftalık Nakit Planı',
      section: 'grup',
      description: 'On üç haftanın tahsilat ve ödemeleri, ilk eksi hafta, senaryolar ve kaydedilen planlar.',
      permission: 'read',
      component: lazyScreen(() => import('./nakitplan/nakit-plani-screen.tsx'), 'NakitPlaniPage'),
    },
    {
      path: '/veri/calistirmalar',
      title: 'Çalıştırmalar',
      group: 'veri',
      navAfter: '/veri/sirketler',
      description: 'Mizanlardan yapılmış analizler, sürümleriyle; yeniden analiz ve karşılaştırma.',
      permission: 'read',
      component: lazyScreen(() => import('./runs/calistirmalar-screen.tsx'), 'CalistirmalarPage'),
    },
    ...KAYNAK_ROUTES,
    ...KAPANIS_ROUTES,
  ],
};
