/*
 * Declares the banking module to the application: its menu entry, the reports it offers and its
 * routes. It is plain data and runs no queries; the screens are reached through dynamic imports,
 * so their code is loaded separately from this definition. Paths and report codes come from shared
 * constants, which lets other code refer to a page or report without repeating the text. A new
 * screen needs a path in BANK_ROUTES and an entry in routes, and a new report needs its code in
 * the reports list.
 */
import { Landmark } from 'lucide-react';
import { BANK_ROUTES } from '#shared/banka/routes.ts';
import {
  BANK_COSTS_REPORT_CODE,
  BANK_COVENANTS_REPORT_CODE,
  BANK_FILE_REPORT_CODE,
  BANK_LIMITS_REPORT_CODE,
  BANK_MONTHLY_REPORT_CODE,
  BANK_OFFERS_REPORT_CODE,
  BANK_RISK_REPORT_CODE,
  BANKA_RATING_REPORT_CODE,
} from '#shared/rapor/codes.ts';
import type { ModuleDefinition } from '../app/routes/definitions.ts';
import { lazyScreen } from '../app/routes/lazy-screen.ts';

/**
 * The id is the same 'banka' that the screens pass as module when they ask for a permission, so
 * changing it means changing those too. Each route asks for 'read' alone; stronger rights, such as
 * 'edit' for saving or 'import' for loading a template, are checked at the buttons. The second
 * argument of lazyScreen is the screen's export name as text: './maliyet/costs-screen.tsx' goes
 * with 'BankCostsPage', and renaming the export means editing it here. The ozet texts are
 * optional; the costs and rating routes have none, as those screens pass their own to the page.
 */
export const bankaModule: ModuleDefinition = {
  id: 'banka',
  title: 'Banka ve Kredi',
  group: 'banka',
  order: 3,
  icon: Landmark,
  helpTopics: ['banka-bankalar'],
  reports: [
    BANK_RISK_REPORT_CODE,
    BANK_FILE_REPORT_CODE,
    BANKA_RATING_REPORT_CODE,
    BANK_MONTHLY_REPORT_CODE,
    BANK_LIMITS_REPORT_CODE,
    BANK_COVENANTS_REPORT_CODE,
    BANK_OFFERS_REPORT_CODE,
    BANK_COSTS_REPORT_CODE,
  ],
  routes: [
    {
      path: BANK_ROUTES.banks,
      title: 'Bankalar',
      description: 'Çalışılan bankalar, hesapları ve banka dosyası.',
      ozet: {
        neOluyor: 'Bankalar tüm şirketler için ortaktır; hesaplar şirkete aittir.',
        bekliyor: 'Hesap eklemek için bankanın satırını açın.',
      },
      permission: 'read',
      component: lazyScreen(() => import('./bankalar/banks-screen.tsx'), 'BanksPage'),
    },
    {
      path: BANK_ROUTES.limits,
      title: 'Limit ve Findeks',
      description: 'Bankaların bildirdiği limit ve riskler.',
      permission: 'read',
      component: lazyScreen(() => import('./risk/limits-screen.tsx'), 'LimitsPage'),
    },
    {
      path: BANK_ROUTES.products,
      title: 'Ürün Bazlı Riskler',
      description: 'Krediler, teminat mektupları ve taksit planları.',
      ozet: {
        neOluyor: 'Kredilerin güncel riski, kalan ödemesi ve sıradaki vadesi listelenir.',
        bekliyor: 'Taksitli kredinin planını satır menüsünden girin; biten krediyi kapatın.',
      },
      permission: 'read',
      component: lazyScreen(() => import('./urunler/products-screen.tsx'), 'ProductsPage'),
    },
    {
      path: BANK_ROUTES.monthly,
      title: 'Aylık Riskler',
      description: 'Kalan kredi riskinin vade aylarına dağılımı.',
      permission: 'read',
      component: lazyScreen(() => import('./risk/monthly-screen.tsx'), 'MonthlyRisksPage'),
    },
    {
      path: BANK_ROUTES.analysis,
      title: 'Banka Risk Analizi',
      description: 'Limit kullanımı, bankalara yoğunlaşma ve yakın vadeler.',
      permission: 'read',
      component: lazyScreen(() => import('./risk/analysis-screen.tsx'), 'RiskAnalysisPage'),
    },
    {
      path: BANK_ROUTES.collaterals,
      title: 'Teminatlar',
      description: 'Teminat mektupları, ipotekler ve öteki teminatlar.',
      ozet: {
        neOluyor: 'Bankalara verilen teminatlar türüne ve para birimine göre listelenir.',
        bekliyor: 'Geri aldığınız teminatı satır menüsünden “İade alındı” yapın.',
      },
      permission: 'read',
      component: lazyScreen(() => import('./teminat/collaterals-screen.tsx'), 'CollateralsPage'),
    },
    {
      path: BANK_ROUTES.guarantees,
      title: 'Kefaletler',
      description: 'Krediler için verilen kefaletler ve iadeleri.',
      ozet: {
        neOluyor: 'Kefaletler bağlı oldukları kredinin durumuyla listelenir.',
        bekliyor: 'Kredisi kapanan kefaletin belgesini bankadan geri isteyin.',
      },
      permission: 'read',
      component: lazyScreen(() => import('./teminat/guarantees-screen.tsx'), 'GuaranteesPage'),
    },
    {
      path: BANK_ROUTES.insurances,
      title: 'Sigortalar',
      description: 'Sigorta poliçeleri ve bitiş tarihleri.',
      ozet: {
        neOluyor: 'Poliçeler, en erken biten başta olmak üzere listelenir.',
        bekliyor: 'Yenilenen poliçeyi yeni kayıt olarak girin, eskisini arşive alın.',
      },
      permission: 'read',
      component: lazyScreen(() => import('./teminat/insurances-screen.tsx'), 'InsurancesPage'),
    },
    {
      path: BANK_ROUTES.covenants,
      title: 'Kovenantlar',
      description: 'Kredi sözleşmelerindeki oran taahhütleri ve son ölçümleri.',
      permission: 'read',
      component: lazyScreen(() => import('./kovenant/covenants-screen.tsx'), 'CovenantsPage'),
    },
    {
      path: BANK_ROUTES.offers,
      title: 'Teklif Karşılaştırma',
      description: 'Kredi tekliflerinin toplam maliyetine göre sıralaması.',
      permission: 'read',
      component: lazyScreen(() => import('./teklif/offers-screen.tsx'), 'OffersPage'),
    },
    {
      path: BANK_ROUTES.processes,
      title: 'Banka Süreçleri',
      description: 'Limit talepleri ve bankalarla süren görüşmeler.',
      ozet: {
        neOluyor: 'Süreçler, sonraki işi en yakın olan başta olmak üzere listelenir.',
        bekliyor: 'Gelişmeleri not etmek için sürecin satırını açın.',
      },
      permission: 'read',
      component: lazyScreen(() => import('./surec/processes-screen.tsx'), 'ProcessesPage'),
    },
    {
      path: BANK_ROUTES.renewals,
      title: 'Yenileme Takvimi',
      description: 'Limit ve kredi yenileme tarihleri.',
      ozet: {
        neOluyor: 'Yenilemeler tarih sırasıyla listelenir.',
        bekliyor: 'Biten yenilemeyi satır menüsünden “Tamamlandı” yapın.',
      },
      permission: 'read',
      component: lazyScreen(() => import('./surec/renewals-screen.tsx'), 'RenewalsPage'),
    },
    {
      path: BANK_ROUTES.costs,
      title: 'Banka Maliyetleri',
      description: 'Anlaşılan ve tahsil edilen komisyon ve ücretler.',
      permission: 'read',
      component: lazyScreen(() => import('./maliyet/costs-screen.tsx'), 'BankCostsPage'),
    },
    {
      path: BANK_ROUTES.merchants,
      title: 'Üye İşyerleri (POS)',
      description: 'POS anlaşmaları, komisyon oranları ve valörleri.',
      ozet: {
        neOluyor: 'POS anlaşmaları komisyon oranı ve valör günüyle listelenir.',
        bekliyor: 'Koşullar değiştiğinde kaydı düzenleyin; eski oran geçmişte kalır.',
      },
      permission: 'read',
      component: lazyScreen(() => import('./maliyet/merchants-screen.tsx'), 'MerchantsPage'),
    },
    {
      path: BANK_ROUTES.rating,
      title: 'Banka Derecelendirme Cetveli',
      description: 'Yüklenen banka şablonuna göre nicel ve nitel puan tablosu.',
      permission: 'read',
      component: lazyScreen(() => import('./rating/rating-screen.tsx'), 'BankaRatingPage'),
    },
    {
      path: BANK_ROUTES.file,
      title: 'Banka Görüşme Dosyası',
      description: 'Kredi görüşmesi için hazırlık skoru, oranlar, kovenantlar ve teminatlar.',
      permission: 'read',
      component: lazyScreen(() => import('./gorusme/file-screen.tsx'), 'BankaGorusmeDosyasiPage'),
    },
  ],
};
