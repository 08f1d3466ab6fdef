/**
 * Holds the fixed choices of the investment tools with their Turkish labels and routes. In many
 * groups the label object comes first: membersOf turns its keys into the list used at run time,
 * and the type is drawn from the same keys, so adding one extends both. The keys are the values
 * that code compares, as in mode === 'kalem', while the labels are text to show. Key order
 * matters, because the lists keep it.
 */
export const YATIRIM_KINDS = ['fizibilite', 'dcf', 'wacc', 'carpan', 'temettu', 'tahvil'] as const;
export type YatirimKind = (typeof YATIRIM_KINDS)[number];

export const YATIRIM_KIND_LABELS: Readonly<Record<YatirimKind, string>> = {
  fizibilite: 'Yatırım Fizibilitesi',
  dcf: 'DCF Değerleme',
  wacc: 'Sermaye Maliyeti (WACC)',
  carpan: 'Çarpan Değerleme',
  temettu: 'Temettü Analizi',
  tahvil: 'Tahvil ve Bono',
};

export const YATIRIM_CENTRE_ROUTE = '/karar/yatirim';

/**
 * satisfies makes a missing route a type error, while each path keeps its literal type.
 */
export const YATIRIM_ROUTES = {
  fizibilite: '/karar/yatirim/fizibilite',
  dcf: '/karar/yatirim/dcf',
  wacc: '/karar/yatirim/wacc',
  carpan: '/karar/yatirim/carpan',
  temettu: '/karar/yatirim/temettu',
  tahvil: '/karar/yatirim/tahvil',
} as const satisfies Record<YatirimKind, string>;

/** The members of a union, in the order of their labels. */
function membersOf<Key extends string>(labels: Readonly<Record<Key, string>>): Key[] {
  // Object.keys is typed as plain strings and follows the written order for keys that are not
  // whole numbers. The test holds for each of them and serves to narrow the type to Key.
  return Object.keys(labels).filter((key): key is Key => key in labels);
}

export const PERIOD_UNIT_LABELS = { yil: 'Yıl', ay: 'Ay' } as const;

/**
 * kalem takes investments, revenues and costs one by one; net takes a single signed flow for each
 * period from 0.
 */
export const FLOW_MODE_LABELS = { kalem: 'Kalem kalem', net: 'Net akış' } as const;
export const FLOW_MODES = membersOf(FLOW_MODE_LABELS);

export const LOSS_TREATMENT_LABELS = { kalkan: 'Vergi kalkanı', devret: 'Sonraki döneme devret' } as const;
export const LOSS_TREATMENTS = membersOf(LOSS_TREATMENT_LABELS);

/**
 * With reel, prepareFeasibility demands an inflation rate; with nominal it may be left out.
 */
export const FLOW_BASIS_LABELS = { nominal: 'Nominal', reel: 'Reel (bugünkü fiyatlarla)' } as const;
export const FLOW_BASES = membersOf(FLOW_BASIS_LABELS);

/**
 * A new key also needs a case in scaleVariable and a place in variablesFor, or the analyses cannot
 * vary it.
 */
export const FEASIBILITY_VARIABLE_LABELS = {
  gelir: 'Gelir',
  gider: 'Gider',
  yatirim: 'Yatırım tutarı',
  iskonto: 'İskonto oranı',
  hurda: 'Hurda değeri',
} as const;
export const FEASIBILITY_VARIABLES = membersOf(FEASIBILITY_VARIABLE_LABELS);
export type FeasibilityVariable = keyof typeof FEASIBILITY_VARIABLE_LABELS;

/**
 * This order is also that of the compared scenarios. expectedNpvOf demands a weight for each key,
 * so a new scenario needs one as well.
 */
export const SCENARIO_LABELS = { kotu: 'Kötü', baz: 'Baz', iyi: 'İyi' } as const;
export const SCENARIO_KINDS = membersOf(SCENARIO_LABELS);
export type ScenarioKind = keyof typeof SCENARIO_LABELS;

export const RISK_LEVEL_LABELS = {
  yuksek: 'Yüksek',
  orta: 'Orta',
  dusuk: 'Düşük',
  belirsiz: 'Belirsiz',
} as const;
export const RISK_LEVELS = membersOf(RISK_LEVEL_LABELS);
export type RiskLevel = keyof typeof RISK_LEVEL_LABELS;

export const DCF_APPROACH_LABELS = { fcff: 'Firmaya akış (FCFF)', fcfe: 'Özkaynağa akış (FCFE)' } as const;
export const DCF_APPROACHES = membersOf(DCF_APPROACH_LABELS);

export const DCF_MODE_LABELS = { basit: 'Basit (tek oran seti)', gelismis: 'Ayrıntılı (yıl yıl)' } as const;
export const DCF_MODES = membersOf(DCF_MODE_LABELS);

export const TERMINAL_METHOD_LABELS = { gordon: 'Gordon büyüme', carpan: 'Çıkış çarpanı' } as const;
export const TERMINAL_METHODS = membersOf(TERMINAL_METHOD_LABELS);

export const BETA_TYPE_LABELS = { kaldiracli: 'Kaldıraçlı', kaldiracsiz: 'Kaldıraçsız' } as const;
export const BETA_TYPES = membersOf(BETA_TYPE_LABELS);

export const STRUCTURE_MODE_LABELS = { tutar: 'Tutarlardan', oran: 'Hedef orandan' } as const;
export const STRUCTURE_MODES = membersOf(STRUCTURE_MODE_LABELS);

export const PEER_MULTIPLE_LABELS = {
  pe: 'F/K',
  evEbitda: 'FD/FAVÖK',
  evSales: 'FD/Satış',
  pb: 'PD/DD',
  ps: 'Fiyat/Satış',
} as const;
export const PEER_MULTIPLES = membersOf(PEER_MULTIPLE_LABELS);
export type PeerMultiple = keyof typeof PEER_MULTIPLE_LABELS;

export const RANGE_KINDS = ['carpan', 'dcf', 'genel', 'piyasa'] as const;

export const BOND_KIND_LABELS = { kuponlu: 'Kuponlu tahvil', iskontolu: 'İskontolu bono' } as const;
export const BOND_KINDS = membersOf(BOND_KIND_LABELS);

/** What a period's net flow is made of, in the order of the tables. */
export const FLOW_ITEM_LABELS = {
  investment: 'Yatırım',
  workingCapital: 'İşletme sermayesi',
  revenue: 'Gelir',
  operatingCost: 'Gider',
  ebitda: 'FAVÖK',
  depreciation: 'Amortisman',
  tax: 'Vergi',
  salvage: 'Hurda (vergi sonrası)',
} as const;
export const FLOW_ITEMS = membersOf(FLOW_ITEM_LABELS);
export type FlowItem = keyof typeof FLOW_ITEM_LABELS;

export const DCF_COLUMN_LABELS = {
  sales: 'Satış',
  ebitda: 'FAVÖK',
  depreciation: 'Amortisman',
  operatingTax: 'Faaliyet vergisi',
  capex: 'Yatırım harcaması',
  workingCapitalChange: 'İşletme sermayesi değişimi',
  fcff: 'FCFF',
  fcfe: 'FCFE',
  presentValue: 'Bugünkü değer',
} as const;

/**
 * Gives nine columns for 'fcfe' and eight for any other text, since only the equity approach shows
 * its own flow.
 */
export const dcfColumnsOf = (approach: string) =>
  membersOf(DCF_COLUMN_LABELS).filter((column) => column !== 'fcfe' || approach === 'fcfe');

/**
 * The keys are also field names of what summarize returns, so a rename has to be made in both
 * places.
 */
export const SCENARIO_FIGURE_LABELS = {
  npv: 'NBD',
  irr: 'İVO',
  mirr: 'MİVO',
  payback: 'Geri ödeme',
  discountedPayback: 'İskontolu geri ödeme',
  profitabilityIndex: 'Kârlılık endeksi',
  roi: 'ROI',
} as const;
export const SCENARIO_FIGURES = membersOf(SCENARIO_FIGURE_LABELS);
