// Payrolls drawn by lot, as payroll programs might print them: the wages by the law's shares, then their columns, headings and feet.
import type { Lot } from '../../../../data/lot.ts';
import { PAYROLL_CODES, TARIFF_CODES } from '../../../../parametre/payroll-codes.ts';
import { DEFAULT_LEGAL_PARAMETERS } from '../../../../parametre/seeds/index.ts';
import { parameterDecimal, resolveParameter } from '../../../../parametre/versions.ts';
import type { Cell, Row } from '../../../../sheets/sheet.ts';

/**
 * Draws the sheet of one made-up payroll together with the figures a reader should get out of it.
 * drawPayroll first settles what the whole file has, then has each worker's figures worked out in
 * kuruş and summed, and only afterwards chooses columns, headings, totals, foot and further list.
 * The printed cells and the expected cost and tax come from the same worker records, so they agree
 * whatever the layout. Every choice is taken from the one Lot that is handed through, so adding,
 * dropping or moving a draw may change all that is drawn after it.
 */
export interface DrawnPayroll {
  rows: Row[];
  workers: number;
  /** What must come out, in kuruş: the staff's whole cost, or the gross wages where the file has no more. */
  cost: number;
  /** Whether the file tells what the employer pays besides. */
  hasShares: boolean;
  /** The income tax that was withheld, with the stamp duty where nothing tells them apart. */
  tax: number;
  /** How it was printed, to group what is read wrongly. */
  layout: { kept: string; shares: string; foot: string; extras: string; headings: string };
}

/**
 * The rates are looked up as of this day. The month in the printed titles and MONTHS_BEFORE,
 * January to September, have to move along with it.
 */
const MONTH_END = '2026-10-31';
const MONTHS_BEFORE = 9;
/**
 * A parameter that can't be resolved gives NaN instead of throwing, and NaN then runs through each
 * amount reckoned from it.
 */
const legal = (code: string): number =>
  parameterDecimal(resolveParameter(DEFAULT_LEGAL_PARAMETERS, code, MONTH_END))?.toNumber() ?? Number.NaN;
const RATES = {
  own: legal(PAYROLL_CODES.sgkEmployeeRate),
  ownFund: legal(PAYROLL_CODES.unemploymentEmployeeRate),
  employer: legal(PAYROLL_CODES.sgkEmployerRate),
  fund: legal(PAYROLL_CODES.unemploymentEmployerRate),
  pensioner: legal(PAYROLL_CODES.sgdpEmployeeRate),
  ofPensioner: legal(PAYROLL_CODES.sgdpEmployerRate),
  stamp: legal(PAYROLL_CODES.stampRate),
  reliefs: [0, legal(PAYROLL_CODES.treasuryGeneral), legal(PAYROLL_CODES.treasuryManufacturing)] as const,
};
/** What may be paid for a day's meals free of premiums and taxes. */
const DAYS_MEAL = 220_00;
/**
 * The parameter is in lira; from here on amounts are whole kuruş.
 */
const LEAST = Math.round(legal(PAYROLL_CODES.minimumWage) * 100);
/**
 * Each rate is paired with the limit that ends the bracket before it, and the first one starts at
 * 0. The limits are turned into kuruş like the bases they are compared with.
 */
const BRACKETS = TARIFF_CODES.rates.map((code, at) => ({
  rate: legal(code),
  from: at ? legal(TARIFF_CODES.wageLimits[at - 1] ?? '') * 100 : 0,
}));

/**
 * Taxes each slice of the base at its own bracket's rate. With 10% from 0 and 20% from 100, a base
 * of 150 gives 10 + 10 = 20. The result isn't rounded here; taxOf rounds once, after taking the
 * difference.
 */
const taxUpTo = (base: number): number =>
  BRACKETS.reduce((tax, { rate, from }, at) => {
    // The last bracket has no end.
    const to = BRACKETS[at + 1]?.from ?? Number.POSITIVE_INFINITY;
    // A bracket that starts above the base would give a negative slice, so it counts as 0.
    return tax + Math.max(0, Math.min(base, to) - from) * rate;
  }, 0);
/** Of a month's base, after as much in each month before. */
const taxOf = (base: number, before: number): number =>
  Math.round(taxUpTo(before * MONTHS_BEFORE + base) - taxUpTo(before * MONTHS_BEFORE));

/**
 * Both premiums are rounded apart, just as drawWorker does it. So a full month at the least wage
 * and the ordinary rates comes to this very base, and its tax and stamp duty are exempted to the
 * last kuruş.
 */
const LEAST_BASE = LEAST - Math.round(LEAST * RATES.own) - Math.round(LEAST * RATES.ownFund);
const EXEMPT = { tax: taxOf(LEAST_BASE, LEAST_BASE), stamp: Math.round(LEAST * RATES.stamp) };

/**
 * Each name is two words with one space between, because namesOf splits it there for files with
 * separate name and surname columns.
 */
const NAMES = [
  'Nuri Taş',
  'Lale Kaya',
  'Murat Koç',
  'Merve Işık',
  'Ali Er',
  'Ece Su',
  'Can Ok',
  'Naz Ay',
] as const;

/** In kuruş, but for days. */
type Worker = ReturnType<typeof drawWorker>;

/**
 * Settled once for the payroll. The flags for overtime, bonus, advance, severance and meals only
 * allow the item; each worker's own lot then decides whether he gets it, so a column may hold
 * zeros.
 */
interface Paid {
  hasOvertime: boolean;
  hasBonus: boolean;
  hasAdvance: boolean;
  hasSeverance: boolean;
  /** Whether the net wage and the cost have it in them. */
  isSeveranceWithin: boolean;
  /** Free of premiums and taxes, and within the net wage and the cost. */
  hasMeals: boolean;
}

/** What both sides pay of a wage for old age and unemployment. */
type Rates = Readonly<Record<'own' | 'ownFund' | 'employer' | 'fund' | 'relief' | 'further', number>>;

/**
 * Picks one worker's rates: a pensioner's, an apprentice's or the ordinary ones with the payroll's
 * usual relief.
 */
function ratesOf(lot: Lot, usual: number, isToldOfPensioners: boolean): Rates {
  // Pensioners come up only where the employee's premium has its own column. The lot stands before
  // the flag, so it is drawn in either case.
  if (lot.once(25) && isToldOfPensioners)
    return { own: RATES.pensioner, ownFund: 0, employer: RATES.ofPensioner, fund: 0, relief: 0, further: 0 };
  if (lot.once(25)) return APPRENTICE;
  // The state may pay the whole share of one worker's employer.
  const further = lot.once(25) ? RATES.employer - usual : 0;
  // Relief and further together make up the employer's full rate where further is drawn: with 0.20
  // for the employer and 0.05 usual, further is 0.15. The employer's unemployment premium remains
  // due.
  return {
    own: RATES.own,
    ownFund: RATES.ownFund,
    employer: RATES.employer,
    fund: RATES.fund,
    relief: usual,
    further,
  };
}

/** An apprentice gets a part of the least wage, and the state insures him. */
const APPRENTICE: Rates = { own: 0, ownFund: 0, employer: 0, fund: 0, relief: 0, further: 0 };
/**
 * The part of the least wage that an apprentice's full month brings.
 */
const OF_APPRENTICE = 0.3;

/**
 * Works out everything that may be printed of one worker, from the wage down to the cost. The keys
 * it returns make up Field, so a new number here also needs its entry in HEADINGS before the types
 * fit.
 */
function drawWorker(lot: Lot, name: string, rates: Rates, paid: Paid) {
  // Told by identity, not by the zero rates: a copy of APPRENTICE would be taxed like anybody
  // else.
  const isApprentice = rates === APPRENTICE;
  // Either whole thousands of lira or an uneven amount, so that both round and odd figures get
  // printed.
  const above = lot.once(2) ? lot.below(60) * 1000_00 : lot.below(60_000_00);
  const monthly = isApprentice ? Math.round(LEAST * OF_APPRENTICE) : LEAST + (lot.once(3) ? 0 : above);
  const days = lot.once(6) ? 5 + lot.below(24) : 30;
  // A full month counts as 30 days, though this one has 31. A monthly wage of 60.000 lira for 15
  // days gives 30.000.
  const wage = Math.round((monthly * days) / 30);
  const overtime = paid.hasOvertime && lot.once(2) ? 500_00 + lot.below(4_000_00) : 0;
  const bonus = paid.hasBonus && lot.once(2) ? (1 + lot.below(10)) * 1000_00 : 0;
  const gross = wage + overtime + bonus;
  const advance = paid.hasAdvance && lot.once(2) ? (1 + lot.below(8)) * 1000_00 : 0;
  // Where it is paid at all, severance is no less than the month's gross.
  const severance = paid.hasSeverance && !isApprentice && lot.once(3) ? gross + lot.below(90_000_00) : 0;
  // Zero when the severance is printed beside the net wage and the cost without being in them;
  // drawPayroll then adds it to the expected cost itself.
  const paidWith = paid.isSeveranceWithin ? severance : 0;
  const sgk = Math.round(gross * rates.own);
  const fund = Math.round(gross * rates.ownFund);
  const base = gross - sgk - fund;
  // The tax base of a full month without overtime or bonus. It stands for each earlier month, so
  // it decides which bracket this month's base starts in. It takes the ordinary rates even for a
  // pensioner.
  const usual = monthly - Math.round(monthly * RATES.own) - Math.round(monthly * RATES.ownFund);
  const wholeTax = isApprentice ? 0 : taxOf(base, usual);
  // The exemption can't exceed the tax itself: 50 lira of tax against an exemption of 60 leaves 0,
  // not minus 10.
  const exemptTax = Math.min(wholeTax, EXEMPT.tax);
  const wholeStamp = isApprentice ? 0 : Math.round(gross * RATES.stamp);
  const exemptStamp = Math.min(wholeStamp, EXEMPT.stamp);
  // Severance within the net wage bears stamp duty, but no premiums and no income tax. It is added
  // after the exemption was measured, so the exemption covers the wage's duty alone.
  const ofSeverance = Math.round(paidWith * RATES.stamp);
  const [tax, stamp] = [wholeTax - exemptTax, wholeStamp - exemptStamp + ofSeverance];
  const employer = Math.round(gross * rates.employer);
  const points = Math.round(gross * rates.relief);
  const further = Math.round(gross * rates.further);
  const employerFund = Math.round(gross * rates.fund);
  // What the employer really pays after the reliefs. Its parts are rounded apart and needn't
  // cancel to the kuruş: on a gross of 10 kuruş, rates of 0.20, 0.05 and 0.15 give 2 - 1 - 2 = -1
  // before the unemployment premium.
  const share = employer - points - further + employerFund;
  // Goes by the days worked: 15 days at 220 lira make 3.300.
  const meals = paid.hasMeals && !lot.once(4) ? days * DAYS_MEAL : 0;
  const kept = sgk + fund + tax + stamp;
  // Whichever columns are chosen, they have to add up. With 1.000 gross, 200 kept and 30 for
  // meals, net is 830; an advance of 100 lowers only what is left, to 730. The stamp duty on
  // severance is in wholeStamp as well as in stamp, so whole less exempt still gives what was
  // withheld.
  return {
    name,
    days,
    monthly,
    wage,
    overtime,
    bonus,
    gross,
    sgk,
    fund,
    own: sgk + fund,
    base,
    before: usual * MONTHS_BEFORE,
    wholeTax,
    exemptTax,
    tax,
    wholeStamp: wholeStamp + ofSeverance,
    exemptStamp,
    stamp,
    exempt: exemptTax + exemptStamp,
    taxes: tax + stamp,
    kept,
    net: gross - kept + meals + paidWith,
    advance,
    left: gross - kept + meals + paidWith - advance,
    meals,
    earned: gross + meals,
    severance,
    employer,
    points,
    further,
    reliefs: points + further,
    lowered: employer - points - further,
    employerFund,
    share,
    cost: gross + meals + paidWith + share,
    premiums: sgk + fund + share,
  };
}

/**
 * Whatever is a number in a worker can be a column, a sum or a line of the foot.
 */
type Field = Exclude<keyof Worker, 'name'>;

/**
 * The first word of each list is the one a plain payroll uses. Some words stand under several
 * fields on purpose of variety: employer and lowered share all of theirs, so only a relief column
 * beside them tells whether the relief is already taken off.
 */
const HEADINGS: Readonly<Record<Field, readonly [string, ...string[]]>> = {
  days: ['Gün', 'Çalışma Günü', 'Prim Günü', 'SGK Gün', 'Ç.Gün'],
  monthly: ['Aylık Ücret', 'Sözleşme Ücreti', 'Aylık Brüt', 'Maaş'],
  wage: ['Normal Ücret', 'Normal Kazanç', 'Aylık Kazanç', 'Ücret'],
  overtime: ['Fazla Mesai', 'F.Mesai', 'Fazla Çalışma', 'Mesai'],
  bonus: ['İkramiye', 'Prim', 'Ek Ödeme', 'Sosyal Yardım'],
  gross: [
    'Brüt Ücret',
    'Brüt Kazanç',
    'Toplam Brüt',
    'Brüt',
    'Brüt Toplam',
    'Hakediş',
    'Toplam Kazanç',
    'Brüt Ücret Toplamı',
  ],
  sgk: [
    'SGK İşçi',
    'SGK İşçi Payı',
    'SSK İşçi',
    'SGK Primi',
    'SGK İşç. Payı',
    'SGK Kesintisi',
    'Sigorta Primi İşçi',
  ],
  fund: [
    'İşsizlik İşçi',
    'İşsizlik İşçi Payı',
    'İşs. İşçi',
    'İşsizlik Sig.',
    'İşsizlik İşç. Payı',
    'İşsizlik Primi',
  ],
  own: ['SGK Kesintisi', 'SGK + İşsizlik İşçi', 'Toplam SGK İşçi', 'SGK Primi (%15)'],
  base: ['GV Matrahı', 'Gelir Vergisi Matrahı', 'Vergi Matrahı', 'Matrah', 'G.V. Matrahı'],
  before: ['Kümülatif Matrah', 'Devreden Matrah', 'Küm. Vergi Matrahı', 'Önceki Matrah'],
  wholeTax: ['Hesaplanan Gelir Vergisi', 'Gelir Vergisi', 'GV', 'Hesaplanan GV'],
  exemptTax: ['Asgari Ücret GV İstisnası', 'GV İstisnası', 'Gelir Vergisi İstisnası', 'A.Ü. GV İstisna'],
  tax: [
    'Gelir Vergisi',
    'Kesilen Gelir Vergisi',
    'G.V.',
    'Gelir V.',
    'Ödenecek Gelir Vergisi',
    'Vergi Kesintisi',
  ],
  wholeStamp: ['Hesaplanan Damga Vergisi', 'Damga Vergisi', 'DV', 'Hesaplanan DV'],
  exemptStamp: ['Asgari Ücret DV İstisnası', 'DV İstisnası', 'Damga Vergisi İstisnası', 'A.Ü. DV İstisna'],
  stamp: ['Damga Vergisi', 'Kesilen Damga Vergisi', 'D.V.', 'Damga V.', 'Ödenecek Damga Vergisi', 'Damga'],
  exempt: ['Asgari Ücret İstisnası', 'Vergi İstisnası', 'Toplam İstisna', 'İstisna'],
  taxes: ['Vergi Kesintisi', 'Gelir ve Damga Vergisi', 'Vergiler', 'Toplam Vergi'],
  kept: ['Toplam Kesinti', 'Kesintiler Toplamı', 'Yasal Kesintiler', 'Kesinti'],
  net: ['Net Ücret', 'Ödenecek Net', 'Net', 'Net Ödenen', 'Ele Geçen', 'Net Maaş', 'Ödenecek Tutar'],
  advance: ['Avans', 'Avans Kesintisi', 'Ödenen Avans', 'İcra'],
  left: ['Kalan', 'Ödenecek', 'Ödenecek Tutar', 'Ele Geçen'],
  severance: ['Kıdem Tazminatı', 'İhbar Tazminatı', 'Kıdem'],
  meals: ['Yemek Yardımı', 'Yemek', 'Yol Yardımı', 'Yemek Bedeli'],
  earned: ['Toplam Kazanç', 'Toplam Hakediş', 'Kazanç Toplamı', 'Toplam'],
  employer: [
    'SGK İşveren',
    'SGK İşveren Payı',
    'SSK İşveren',
    'SGK İşv. Payı',
    'İşveren SGK',
    'SGK İşveren Hissesi',
  ],
  points: ['Teşvik', '5510 Teşviki', '5510 İndirimi', 'SGK Teşviki', 'Hazine Katkısı', 'Teşvik Tutarı'],
  further: ['6111 Teşviki', 'İlave Teşvik', 'Diğer Teşvikler', '4447 Teşviki'],
  reliefs: ['Teşvik', '5510 Teşviki', 'Toplam Teşvik', 'SGK Teşviki', 'Hazine Katkısı', 'Teşvik Tutarı'],
  lowered: [
    'SGK İşveren',
    'SGK İşveren Payı',
    'SSK İşveren',
    'SGK İşv. Payı',
    'İşveren SGK',
    'SGK İşveren Hissesi',
  ],
  employerFund: [
    'İşsizlik İşveren',
    'İşsizlik İşveren Payı',
    'İşs. İşveren',
    'İşsizlik İşv. Payı',
    'İşveren İşsizlik',
  ],
  share: ['İşveren Payı', 'Toplam İşveren Payı', 'SGK İşveren Toplam', 'İşveren Primleri', 'İşveren Hissesi'],
  cost: [
    'Toplam Maliyet',
    'İşveren Maliyeti',
    'İşverene Maliyeti',
    'Maliyet',
    'Genel Toplam',
    'Toplam İşveren Maliyeti',
  ],
  premiums: ['Ödenecek SGK', 'Toplam SGK', 'SGK Toplamı', 'Ödenecek SGK Primi', 'SGK Prim Toplamı'],
};

type Sums = Readonly<Record<Field, number>>;
/**
 * Goes by the keys of HEADINGS and adds up amounts that are already rounded, so a total equals the
 * sum of the rows printed above it. No workers give zeros.
 */
const sumsOf = (workers: readonly Worker[]): Sums =>
  Object.fromEntries(
    Object.keys(HEADINGS).map((field) => [field, workers.reduce((sum, one) => sum + one[field as Field], 0)]),
  ) as Sums;

type Choice = readonly [name: string, fields: readonly Field[]];

/**
 * Columns in the order they are printed. The first choice is the one for plain payrolls, so it has
 * to stay first. Whether sgk is among the fields also decides if pensioners may be drawn and if
 * the gross may be left out.
 */
const KEPT: readonly [Choice, ...Choice[]] = [
  ['each', ['sgk', 'fund', 'tax', 'stamp', 'net']],
  ['each with base', ['sgk', 'fund', 'base', 'tax', 'stamp', 'net']],
  ['each with sum', ['sgk', 'fund', 'tax', 'stamp', 'kept', 'net']],
  [
    'before exemption',
    ['sgk', 'fund', 'before', 'base', 'wholeTax', 'exemptTax', 'wholeStamp', 'exemptStamp', 'net'],
  ],
  ['one exemption', ['sgk', 'fund', 'base', 'wholeTax', 'wholeStamp', 'exempt', 'net']],
  ['premiums in one', ['own', 'tax', 'stamp', 'net']],
  ['taxes in one', ['sgk', 'fund', 'taxes', 'net']],
  ['taxes alone', ['tax', 'stamp', 'net']],
  ['tax alone', ['tax', 'net']],
  ['sum alone', ['kept', 'net']],
  ['net alone', ['net']],
];

/**
 * Having none stands here several times to be drawn more often. With an empty list drawPayroll
 * allows no severance either.
 */
const SHARES: readonly [Choice, ...Choice[]] = [
  ['shares and cost', ['lowered', 'employerFund', 'cost']],
  ['shares', ['lowered', 'employerFund']],
  ['shares, relief and cost', ['employer', 'employerFund', 'reliefs', 'cost']],
  ['shares and relief', ['employer', 'employerFund', 'reliefs']],
  ['shares and reliefs', ['employer', 'employerFund', 'points', 'further']],
  ['one share', ['share']],
  ['one share and cost', ['share', 'cost']],
  ['cost', ['cost']],
  ['premiums of both', ['premiums']],
  ['none', []],
  ['none', []],
  ['none', []],
];

/** What several columns have above them, and what each is called below that. */
const GROUPS: Readonly<Partial<Record<Field, readonly [group: string, own: string]>>> = {
  sgk: ['İşçi Kesintileri', 'SGK'],
  fund: ['İşçi Kesintileri', 'İşsizlik'],
  tax: ['İşçi Kesintileri', 'Gelir Vergisi'],
  stamp: ['İşçi Kesintileri', 'Damga Vergisi'],
  employer: ['İşveren Payları', 'SGK'],
  lowered: ['İşveren Payları', 'SGK'],
  employerFund: ['İşveren Payları', 'İşsizlik'],
};

/** The headings in two rows; what has no group stands in the upper one or in the lower one. */
function stacked(
  names: readonly Cell[],
  fields: readonly Field[],
  headings: readonly string[],
  isAbove: boolean,
): Row[] {
  // An index outside the fields falls back to gross, which has no group, so the first column can
  // ask for its left neighbour.
  const groupOf = (at: number) => GROUPS[fields[at] ?? 'gross']?.[0];
  const own = [...names, ...headings];
  const upper = fields.map((_, at) => {
    const group = groupOf(at);
    // A group is named only over the first of its neighbouring columns, and the rest stay empty.
    // Where another column comes between, as base does between fund and tax, the name is written
    // again after it.
    if (group) return group === groupOf(at - 1) && at > 0 ? '' : group;
    return isAbove ? (headings[at] ?? '') : '';
  });
  // Under a group the short name from GROUPS replaces the heading that was drawn.
  const lower = fields.map((field, at) => GROUPS[field]?.[1] ?? (isAbove ? '' : (headings[at] ?? '')));
  const blank = names.map(() => '');
  // The name columns go in the same row as the headings without a group. Both rows get a cell for
  // each column, so the amounts below stay under their headings.
  return isAbove
    ? [
        [...own.slice(0, names.length), ...upper],
        [...blank, ...lower],
      ]
    : [
        [...blank, ...upper],
        [...names, ...lower],
      ];
}

type Line = readonly [label: string, field: Field];

/**
 * Each set has an employer's share or the cost in it. drawFoot relies on this when it says that
 * the foot tells the shares.
 */
const SHARE_LINES: readonly [readonly Line[], ...(readonly Line[])[]] = [
  [
    ['SGK İşveren Payı', 'lowered'],
    ['İşsizlik İşveren Payı', 'employerFund'],
  ],
  [
    ['İşveren SGK Payı', 'lowered'],
    ['İşveren İşsizlik Payı', 'employerFund'],
    ['Toplam Maliyet', 'cost'],
  ],
  [
    ['SGK İşveren Hissesi', 'lowered'],
    ['İşsizlik Sig. İşveren', 'employerFund'],
    ['Toplam İşveren Maliyeti', 'cost'],
  ],
  [
    ['İşveren Payı Toplamı', 'share'],
    ['Genel Maliyet', 'cost'],
  ],
  [['Toplam İşveren Maliyeti', 'cost']],
  [
    ['SGK İşveren Payı', 'employer'],
    ['İşsizlik İşveren Payı', 'employerFund'],
    ['5510 Teşviki', 'reliefs'],
  ],
  [
    ['SGK İşveren Payı (5510 indirimli)', 'lowered'],
    ['İşsizlik İşveren Payı', 'employerFund'],
  ],
];
/**
 * The premiums here are those of both sides together, so a set that has them tells something of
 * the employer's part; the set with the net wage alone doesn't.
 */
const PAID_LINES: readonly [readonly Line[], ...(readonly Line[])[]] = [
  [
    ['Ödenecek SGK Primi', 'premiums'],
    ['Ödenecek Muhtasar', 'taxes'],
    ['Ödenecek Net Ücret', 'net'],
  ],
  [
    ['Ödenecek SGK', 'premiums'],
    ['Ödenecek Gelir Vergisi', 'tax'],
    ['Ödenecek Damga Vergisi', 'stamp'],
  ],
  [
    ['Personele Ödenecek', 'net'],
    ['SGK’ya Ödenecek', 'premiums'],
    ['Vergi Dairesine Ödenecek', 'taxes'],
  ],
  [['Net Ödenecek', 'net']],
];
/**
 * Words without any amount, so a foot of these alone adds nothing to what the file tells.
 */
const SIGNED: readonly Row[] = [
  ['', 'Düzenleyen: Ayşe Demir', '', 'İmza'],
  ['Hazırlayan', '', 'Onaylayan'],
  ['Yukarıda yazılı ücretlerimi aldım.'],
];

interface Foot {
  name: string;
  rows: Row[];
  tellsShares: boolean;
}

/**
 * Draws and builds the pieces of all kinds of foot first, then picks the one called for by way.
 * The amounts are the sums of the whole payroll, written by the same cellOf as the table.
 */
function drawFoot(lot: Lot, sums: Sums, width: number, cellOf: (kurus: number) => Cell): Foot {
  const way = lot.of(['none', 'none', 'signed', 'lines', 'paid', 'table', 'both', 'all'] as const);
  const nameAt = lot.below(2);
  // The amount stands right beside its label or further off, perhaps under some column of the
  // table. In a table ten columns wide, a draw of 5 puts it at index 7. The bound is kept at 1 or
  // more for narrow tables.
  const valueAt = lot.of([nameAt + 1, nameAt + 1, 3, 2 + lot.below(Math.max(1, width - 2))]);
  const lineRows = (lines: readonly Line[]): Row[] =>
    lines.map(([label, field]) => {
      // The row ends with its amount: a label at 1 and a value at 3 give an empty cell, the label,
      // an empty cell and the amount.
      const row: Cell[] = Array.from({ length: Math.max(valueAt, nameAt + 1) + 1 }, () => '');
      row[nameAt] = label;
      row[Math.max(valueAt, nameAt + 1)] = cellOf(sums[field]);
      return row;
    });
  const gap: Row[] = lot.once(2) ? [[]] : [];
  const title: Row[] = lot.once(2) ? [[lot.of(['İCMAL', 'BORDRO İCMALİ', 'ÖZET', 'İşveren Payları'])]] : [];
  const shares = lot.of(SHARE_LINES);
  const paid = lot.of(PAID_LINES);
  // Lays the lines on their side, with the labels in one row and the amounts in the next.
  const table = (lines: readonly Line[]): Row[] => [
    lines.map(([label]) => label),
    lines.map(([, field]) => cellOf(sums[field])),
  ];
  const summary: readonly Line[] = [
    [lot.of(['Toplam Brüt', 'Brüt Ücretler', 'Brüt Ücret Toplamı']), 'gross'],
    ...shares,
    ...(lot.once(2) ? paid : []),
  ];
  const signed = lot.once(2) ? [[], lot.of(SIGNED as [Row, ...Row[]])] : [];
  const rows = {
    none: [],
    signed: [[], lot.of(SIGNED as [Row, ...Row[]])],
    lines: [...gap, ...title, ...lineRows(shares), ...signed],
    paid: [...gap, ...lineRows(paid), ...signed],
    both: [...gap, ...title, ...lineRows([...shares, ...paid]), ...signed],
    table: [[], ...title, ...table(summary), ...signed],
    all: [
      [],
      ...title,
      ...lineRows([['Toplam Brüt', 'gross'], ['Toplam Kesinti', 'kept'], ...shares, ...paid]),
      ...signed,
    ],
  }[way];
  // A foot of payments tells the shares only if the premiums are among its lines. The other kinds
  // with amounts all take in a set of SHARE_LINES.
  return {
    name: way,
    rows,
    tellsShares:
      !['none', 'signed'].includes(way) && (way !== 'paid' || paid.some(([, field]) => field === 'premiums')),
  };
}

interface FurtherList {
  titles: readonly Row[];
  field: 'net' | 'before' | 'overtime';
}

/** The workers once more, with something that is in their wages already. */
function drawFurtherList(lot: Lot, workers: readonly Worker[], cellOf: (kurus: number) => Cell): Row[] {
  if (!lot.once(6)) return [];
  // The first columns are the same for each list; only the titles and the amount differ. Some have
  // a title but no headings, so nothing but the position tells what the amount is.
  const { titles, field } = lot.of([
    { titles: [['BANKA ÖDEME LİSTESİ'], ['Ad Soyad', 'Banka', 'Tutar']], field: 'net' },
    { titles: [['Bankaya:']], field: 'net' },
    { titles: [['Ad Soyad', 'Banka', 'Kümülatif Matrah']], field: 'before' },
    { titles: [['Fazla mesai dökümü']], field: 'overtime' },
  ] satisfies [FurtherList, ...FurtherList[]]);
  // Workers with a zero are left out, and if that leaves nobody the titles are dropped too. These
  // rows repeat people and money of the table, so they count neither in workers nor in cost.
  const rows = workers.filter((one) => one[field]).map((one): Row => [one.name, 'Kuzey', cellOf(one[field])]);
  return rows.length ? [[], ...titles, ...rows] : [];
}

/**
 * Writes kuruş as lira with dots between thousands and a comma before the kuruş: 123456789 becomes
 * 1.234.567,89.
 */
const written = (kurus: number): string => {
  const [whole = '', rest = ''] = (kurus / 100).toFixed(2).split('.');
  return `${whole.replace(/\B(?=(\d{3})+$)/g, '.')},${rest}`;
};

/**
 * Settles the columns before the workers, since ratesOf has to know whether the premium is shown,
 * and takes the sums before the foot, which prints them.
 */
export function drawPayroll(lot: Lot): DrawnPayroll {
  const relief = lot.of(RATES.reliefs);
  const [shares, shareFields] = lot.of(SHARES);
  // Severance needs a column that tells of the employer's side. So where the file turns out to
  // have no shares, there is no severance that the expected gross could miss.
  const paid = {
    hasOvertime: lot.once(4),
    hasBonus: lot.once(5),
    hasAdvance: lot.once(12),
    hasSeverance: shareFields.length > 0 && lot.once(10),
    isSeveranceWithin: lot.once(2),
    hasMeals: lot.once(10),
  };
  const count = 1 + lot.below(6);
  const first = lot.below(NAMES.length);
  // A plain payroll has the first set of deductions and, unless each heading is drawn freely, the
  // first wording of every heading.
  const isPlain = lot.once(2);
  const [kept, keptFields] = isPlain ? KEPT[0] : lot.of(KEPT);
  const workers = Array.from({ length: count }, (_, at) =>
    drawWorker(
      lot,
      NAMES[(first + at) % NAMES.length] ?? '',
      ratesOf(lot, relief, keptFields.includes('sgk')),
      paid,
    ),
  );
  const sums = sumsOf(workers);
  const ofPaid: Field[] = [
    ...(paid.hasOvertime ? ['overtime' as const] : []),
    ...(paid.hasBonus ? ['bonus' as const] : []),
  ];
  // The wage comes in parts only with all the parts this payroll may have. Without them, overtime
  // and bonus are hidden within the gross.
  const extras: Field[] = [
    ...(lot.once(2) ? ['days' as const] : []),
    ...(lot.once(8) ? ['monthly' as const] : []),
    ...(ofPaid.length && lot.once(2) ? ['wage' as const, ...ofPaid] : []),
  ];
  const further: Field[] = [
    ...(paid.hasAdvance ? (['advance', 'left'] as const) : []),
    ...(paid.hasSeverance ? (['severance'] as const) : []),
  ];
  // The parts of a wage may have no sum.
  const isInParts = extras.includes('wage') && keptFields.includes('sgk') && lot.once(3);
  // Leaving out the gross loses nothing, because the wage, overtime and bonus columns beside it
  // add up to it.
  const gross: Field[] = [
    ...(isInParts ? [] : ['gross' as const]),
    ...(paid.hasMeals ? ['meals' as const] : []),
    ...(paid.hasMeals && lot.once(2) ? ['earned' as const] : []),
  ];
  const fields: Field[] = [...extras, ...gross, ...keptFields, ...further, ...shareFields];
  // One number picks the wording for all columns, wrapped to each list's length: 6 gives the
  // seventh of the eight words for gross, and 6 % 5 = 1 the second of the five for days.
  const wording = lot.below(8);
  const isAnyWord = lot.once(3);
  // May draw anew at each call, so it is called once for each column and the result is kept in
  // headings for both the sheet and the layout.
  const headingOf = (field: Field): string => {
    const own = HEADINGS[field];
    return isAnyWord ? lot.of(own) : isPlain ? own[0] : (own[wording % own.length] ?? own[0]);
  };
  // Either numbers in lira or written text, and the same throughout the file, foot and further
  // list included.
  const cellOf: (kurus: number) => Cell = lot.once(4) ? (kurus) => kurus / 100 : written;
  const nameColumns = lot.of([
    ['Adı Soyadı'],
    ['Ad Soyad'],
    ['Sıra', 'Adı Soyadı'],
    ['Sicil No', 'Adı Soyadı'],
    ['Adı', 'Soyadı'],
    ['Personel'],
    ['Sıra No', 'Personel Adı'],
  ]);
  const namesOf = ({ name }: Worker, at: number): Cell[] =>
    nameColumns.map((heading) => {
      // Catches the headings for a running or register number, which both get the worker's place
      // counted from 1. Soyadı begins otherwise and goes on to the names.
      if (/^S[ıi]/.test(heading)) return String(at + 1);
      const [own = '', surname = ''] = name.split(' ');
      return heading === 'Adı' ? own : heading === 'Soyadı' ? surname : name;
    });
  const headings = fields.map(headingOf);
  // Days aren't money: cellOf would divide them by 100 and print 30 as 0,30.
  const cells = (one: Sums | Worker): Cell[] =>
    fields.map((field) => (field === 'days' ? String(one.days) : cellOf(one[field])));
  // Null stands for a payroll without a closing total.
  const total = lot.of(['TOPLAM', 'TOPLAM', 'GENEL TOPLAM', 'Toplam', 'Yekûn', null]);
  const titles: Row[] = [
    ...(lot.once(3) ? [['ÖRNEK TİCARET'] as Row] : []),
    [lot.of(['Ekim 2026 Ücret Bordrosu', 'EKİM 2026 BORDRO', '2026 Ekim Ayı Ücret Bordrosu'])],
  ];
  const rowOf = (one: Worker, at: number): Row => [...namesOf(one, at), ...cells(one)];
  // The label goes in the last name column, next to the amounts, and the name columns before it
  // stay empty.
  const totalOf = (some: readonly Worker[], name: Cell): Row => [
    ...nameColumns.map((_, at) => (at === nameColumns.length - 1 ? name : '')),
    ...cells(sumsOf(some)),
  ];
  const all = workers.map(rowOf);
  // Five workers split into three and two. A single one leaves the second part empty, and the
  // filter below drops it, so at * half still points to the first row of each part.
  const half = Math.ceil(count / 2);
  const parts = [workers.slice(0, half), workers.slice(half)].filter(({ length }) => length > 0);
  const printed = lot.of(['whole', 'whole', 'whole', 'whole', 'whole', 'departments', 'lists'] as const);
  const groups = [...Map.groupBy(fields, (field) => GROUPS[field]?.[0])].filter(([group]) => group);
  // Two rows of headings are used only if every group present has several columns; tax alone, for
  // one, keeps a single row.
  const isStacked = lot.once(8) && groups.length > 0 && groups.every(([, own]) => own.length > 1);
  const heading = isStacked
    ? stacked(nameColumns, fields, headings, lot.once(2))
    : [[...nameColumns, ...headings]];
  const whole = total === null ? [] : [totalOf(workers, total)];
  // Departments have one heading, a subtotal each and perhaps the closing total. Lists repeat the
  // heading and end in their own totals, with nothing for the whole, so a reader has to add them
  // up.
  const body = {
    whole: [...heading, ...all, ...whole],
    departments: [
      ...heading.map((row) => [...row]),
      ...parts.flatMap((some, at) => [
        ...all.slice(at * half, at * half + some.length),
        totalOf(some, `${at ? 'Üretim' : 'Satış'} Toplamı`),
      ]),
      ...whole,
    ],
    lists: parts.flatMap((some, at) => [
      ...(at ? [[], ['Moda Şubesi']] : []),
      ...heading.map((row) => [...row]),
      ...all.slice(at * half, at * half + some.length),
      totalOf(some, 'TOPLAM'),
    ]),
  }[printed];
  const foot = drawFoot(lot, sums, nameColumns.length + fields.length, cellOf);
  // Nobody pays anything besides for an apprentice.
  const hasShares = shareFields.length > 0 || foot.tellsShares || !sums.employer;
  // With one exemption for both taxes, the income tax that was really withheld can't be told from
  // the stamp duty, even though wholeTax has a column. The two are then expected as one sum.
  const isTaxApart = fields.includes('tax') || (fields.includes('wholeTax') && !fields.includes('exempt'));
  // Severance that isn't in the cost column is added here, so the expected cost has it either way.
  // Without shares the most a file can tell is the gross with the meals.
  return {
    rows: [
      ...titles,
      ...(lot.once(3) ? [[]] : []),
      ...body,
      ...foot.rows,
      ...drawFurtherList(lot, workers, cellOf),
    ],
    workers: count,
    cost: (hasShares ? sums.cost : sums.earned) + (paid.isSeveranceWithin ? 0 : sums.severance),
    hasShares,
    tax: isTaxApart ? sums.tax : sums.taxes,
    layout: {
      kept,
      shares,
      foot: foot.name,
      extras: [...extras, ...further, printed, isStacked ? 'stacked' : 'plain'].join('+'),
      headings: headings.join(';'),
    },
  };
}
