import type { OperationName } from '#shared/contracts/registry.ts';

export type Namespace = OperationName extends `${infer Space}.${string}` ? Space : never;

/** One operation, or all of a namespace. */
export type Operations = OperationName | Namespace;

/** What is computed from the day's balances; the cash screens show it beside them. */
const DAY = ['attention', 'dailyFinance', 'financing', 'cashPlan', 'cashPlans.compare'] as const;
const DEBTS = [
  'attention',
  'dailyFinance',
  'paymentDensity',
  'payments',
  'products',
  'installments',
] as const;
const STATEMENTS = ['bankStatements', 'statementLines', 'statementRules'] as const;
const COMPANY_LISTS = ['arsiv.liste', 'veriSagligi.matris'] as const;

/**
 * For a write, or for all writes of a namespace: the reads of other namespaces that are on screen beside it, or that
 * stay fresh for a while. Any other is asked anew when its screen opens, and needs no line here.
 */
export const STALE_READS: Readonly<Partial<Record<Operations, readonly Operations[]>>> = {
  // From the top bar, and so beside every screen.
  kur: [
    ...DAY,
    'bankStatements',
    'statementLines',
    'bankRisk',
    'maturityCalendar',
    'paymentDensity',
    'fxGap',
    'analiz.kapanisKontrol',
    'analizGelismis',
    'kurDegerleme',
    'genelbakis',
    'ozet',
  ],
  bildirim: ['attention'],
  'bildirim.close': ['genelbakis.ozet', 'ozet'],
  // The session names the user's companies, and a company's card names its sector.
  companies: [...COMPANY_LISTS, 'auth.status', 'sektor'],
  periods: [...COMPANY_LISTS, 'companies.deletability'],
  'sektor.naceOnayla': ['companies'],
  kaynak: ['kaynakCapraz', 'veriMerkezi', 'veriSagligi'],
  kaynakCapraz: ['kaynak.liste'],
  'zirveKls.levhaOnayla': [...COMPANY_LISTS, 'companies', 'levhaOturum'],
  defter: ['veriSagligi.matris'],

  accountBalances: [...DAY, 'bankStatements', 'statementLines'],
  manualCommissions: [...DAY, 'bankStatements', 'statementLines'],
  cashflowItems: DAY,
  payments: DEBTS,
  paymentApprovals: DEBTS,
  tasks: ['gorev', 'attention'],
  gorev: ['attention'],
  statementImport: STATEMENTS,
  statementLines: STATEMENTS,
  'statementLines.apply': ['products'],
  statementRules: STATEMENTS,
  bankStatements: [...DAY, ...STATEMENTS, 'accountBalances'],

  banks: [
    'bankHistory',
    'bankCosts',
    'products',
    'installments',
    'nakitLookups',
    'bankStatements',
    'statementLines',
  ],
  bankAccounts: ['bankHistory', 'nakitLookups'],
  bankImport: ['bankHistory', 'bankLimits', 'products', 'installments'],
  products: [...DEBTS, 'bankHistory', 'bankRisk', 'financing', 'gorusmeDosyasi', 'maturityCalendar'],
  installments: [...DEBTS, 'bankHistory'],
  collaterals: ['bankHistory', 'gorusmeDosyasi'],
  covenants: ['bankHistory', 'gorusmeDosyasi'],
  gorusmeDosyasi: ['covenants'],
  bankCosts: ['bankHistory'],
  bankLimits: ['bankHistory'],
  bankProcesses: ['bankHistory'],
  guarantees: ['bankHistory'],
  insurances: ['bankHistory'],
  merchants: ['bankHistory'],
  offers: ['bankHistory'],
  renewals: ['bankHistory'],

  argeInd: ['merkez'],
  giris: ['ihrac'],
  ihrac: ['giris'],
  indirimliKv: ['tesvik'],
  tesvik: ['tesvikYasam', 'indirimliKv', 'istisna', 'merkez'],
  // An application's date decides which spendings earn contribution.
  tesvikYasam: ['tesvik', 'bulgu'],

  musteri: ['senet.cariler'],
  'efaturaXml.mutabakatListesi': ['mutabakat.dosyalar'],
  'denetim.analiz': ['bulgu'],
  'denetim.yanitKaydet': ['bildirim.list'],
  mevzuat: ['bulgu'],
  ofis: ['gorev.kaynakDurumu'],
  // Views that read the legal values each time they are asked.
  uyum: ['analiz'],
  'uyum.parametreDuzenle': ['bulgu', 'mevzuat'],
  'uyum.parametreEkle': ['bulgu', 'mevzuat'],

  ikifaktor: ['bildirim.list', 'users.list'],
  users: ['auth.status'],
  'guncelleme.check': ['bildirim.list'],
  'isler.run': ['system.status'],
};

/** Writes that may change what a screen's assessment says; it stays fresh for a while. */
export const ASSESSED_WRITES: readonly Operations[] = [
  'accountBalances',
  'bankAccounts',
  'bankCosts',
  'bankImport',
  'bankLimits',
  'bankProcesses',
  'bankStatements',
  'bankaRating',
  'banks',
  'cashflowItems',
  'cheques',
  'collaterals',
  'covenants',
  'gorusmeDosyasi',
  'guarantees',
  'installments',
  'insurances',
  'manualCommissions',
  'merchants',
  'offers',
  'paymentApprovals',
  'payments',
  'products',
  'renewals',
  'statementImport',
  'statementLines',
  'statementRules',
  'tahsilatSozu',
  'teklifAktarim',
  'argeBordro',
  'argeInd',
  'destek',
  'dovizDonusum',
  'giris',
  'ihrac',
  'istisna',
  'kos',
  'kurulus',
  'teknokent',
  'tesvik',
  'tesvikYasam',
  'tkd',
  'ymm',
  'companies',
  'denetim.dondur',
  'denetim.yanitKaydet',
  'kur',
  'kurDegerleme',
  'merkez',
  'mevzuat',
  'ofis',
  'sektor',
  'uyum',
];
