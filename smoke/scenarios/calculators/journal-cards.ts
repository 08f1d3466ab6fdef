// Every calculator that suggests journal entries, with its sample. The lines are worked out by hand, with the law's values.
import { TRIAL_ROUTES } from '#renderer/karar/deneme/paths.ts';
import { PATH_OF_KIND, PAYROLL_KINDS, type PayrollKind } from '#shared/bordro/kinds.ts';
import { HESAP_KIND_ROUTES, HESAP_KINDS, type HesapKind } from '#shared/karar/hesap/kinds.ts';
import { YATIRIM_KINDS, YATIRIM_ROUTES, type YatirimKind } from '#shared/karar/yatirim/kinds.ts';
import { toolPath } from '#shared/vergi/paths.ts';
import { VERGI_ARACLARI, type VergiAraci } from '#shared/vergi/tools.ts';
import { calculateSample, snapshot } from '../../actions/calculator.ts';
import { type ClickTarget, waitForSelector } from '../../actions/fields.ts';
import { readJournalCard } from '../../actions/journal-card.ts';
import { analyzeMizanFile } from '../../actions/uploads.ts';
import { mizanCsv } from '../../fixtures/trial-balance.ts';
import { afterPaint } from '../../probes.ts';
import { ownBank } from '../../scene/bank.ts';
import { newPeriod, ownCompany, select } from '../../scene/company.ts';
import type { Scene } from '../../scene/scene.ts';
import { MIN_WINDOW } from '../../screen-pass.ts';
import { User } from '../../user.ts';

/** What the card must hold: accounts with their debit, or their credit with a minus. */
type Lines = readonly string[];

interface JournalCase {
  route: string;
  example?: ClickTarget;
  calculate?: ClickTarget;
  file: string;
  lines: Lines;
}

/** null: the tool suggests no entries. */
const TAX: Readonly<Record<VergiAraci, Lines | null>> = {
  kdvIade: null,
  transferFiyat: null,
  // 3.200.000 of exports at 20 %, the other 9.035.000 at 25 %.
  kurumlar: ['691 2.898.750,00', '371 2.357.500,00', '102 −541.250,00'],
  // 28.500 + 42.000 + 162.000 + 231.000 × 35 %.
  gelir: ['691 313.350,00', '371 190.000,00', '102 −123.350,00'],
  // 388.000 less the 9/10 of 20.000 that the buyer withholds, less 268.400 and 31.250.
  kdv: ['391 370.000,00', '190 −31.250,00', '360 −70.350,00'],
  damga: ['770 9.480,00'],
  mtv: ['689 5.750,00'],
  yenidenDegerleme: ['253 1.781.120,00', '522 534.336,00'],
  // 8.470.000 × 30/48 × 10 %.
  finansman: ['689 529.375,00', '780 −529.375,00'],
  // Twelve times 12.000 above the limit, and 30 % of the running costs, both with their VAT.
  binekOto: ['689 172.800,00', '191 110.400,00', '689 34.560,00'],
  // 60.000.000 × 30 %; 22.000.000 at 10 % in place of 25 %.
  tesvik: ['900 18.000.000,00', '691 2.200.000,00', '901 3.300.000,00'],
  makbuz: ['360 −9.000,00', '360 −8.100,00', '320 −36.900,00'],
  // (46 × 750.000 + 43 × 1.120.000) × 39,75 % ÷ 365.
  adat: ['642 −90.020,14', '391 −18.004,03'],
  // 1.115.250 less 478.500 and 15.500.
  geciciVergi: ['193 621.250,00'],
  // 68.000 and, in the third year, 25 % of 1.546.875.
  amortisman: ['770 454.718,75'],
  // 90 and 45 days at 39,75 % of a year of 360.
  reeskont: ['657 76.833,43', '647 −15.147,37'],
  indirimliKv: ['691 6.130.000,00', '102 −2.230.000,00'],
};

const PAYROLL: Readonly<Record<PayrollKind, Lines | null>> = {
  brut_net: ['770 61.875,00', '335 −40.207,53', '360 −2.292,47', '361 −19.375,00'],
  // It shares the screen of the one above.
  net_brut: null,
  // Twelve times 4.624,20 + 330,30 + 7.184,03 + 660,60.
  yillik: ['770 490.495,56', '361 −153.589,56'],
  toplu: ['770 102.749,63', '335 −68.283,03', '361 −32.174,13'],
  kidem_ihbar: ['770 739.924,70', '770 186.666,67', '335 −891.558,54', '360 −35.032,83'],
  tesvik: ['361 64.656,23', '602 −64.656,23'],
  iscilik: ['770 22.593,75', '335 −22.593,75'],
};

const FINANCE: Readonly<Partial<Record<HesapKind, Lines>>> = {
  kredi: ['780 2.000,00', '300 7.455,96', '102 −9.455,96'],
  taksit: ['780 2.000,00', '320 −12.000,00'],
  // 100.000 × 40 % × 90/365; 7.500 on the gold.
  varlik_getiri: ['642 −9.863,01', '645 −7.500,00'],
};

const INVESTMENT: Readonly<Partial<Record<YatirimKind, Lines>>> = {
  // A dividend per share says nothing of the whole: the entries stand without amounts.
  temettu: [],
  // 94.500 and the interest of 60 of the coupon's 182 days, which the first coupon pays back.
  tahvil: ['112 98.785,71', '642 −8.714,29', '112 −4.285,71'],
};

const fileOf = (name: string) => `smoke-yevmiye-${name}.png`;

function casesOf<Kind extends string>(
  kinds: readonly Kind[],
  expected: Readonly<Partial<Record<Kind, Lines | null>>>,
  routeOf: (kind: Kind) => string,
  buttons: Pick<JournalCase, 'example' | 'calculate'>,
): JournalCase[] {
  return kinds.flatMap((kind) => {
    const lines = expected[kind];
    return lines ? [{ route: routeOf(kind), file: fileOf(kind), lines, ...buttons }] : [];
  });
}

const CASES: readonly JournalCase[] = [
  ...casesOf(VERGI_ARACLARI, TAX, toolPath, {
    example: { smoke: 'vergi-ornek' },
    calculate: { smoke: 'vergi-hesapla' },
  }),
  ...casesOf(PAYROLL_KINDS, PAYROLL, (kind) => PATH_OF_KIND[kind], {
    example: { label: 'Kitapçık örneği' },
    calculate: { label: 'Hesapla' },
  }),
  // The sample calculates by itself.
  ...casesOf(HESAP_KINDS, FINANCE, (kind) => HESAP_KIND_ROUTES[kind], { example: { label: 'Örnek' } }),
  ...casesOf(YATIRIM_KINDS, INVESTMENT, (kind) => YATIRIM_ROUTES[kind], {
    example: { smoke: 'yatirim-ornek' },
    calculate: { smoke: 'yatirim-hesapla' },
  }),
];

/** One of each family, with the widest entries. */
const MIN_ROUTES: readonly string[] = [
  toolPath('kurumlar'),
  toolPath('binekOto'),
  PATH_OF_KIND.kidem_ihbar,
  YATIRIM_ROUTES.tahvil,
];

async function runCase(scene: Scene, { lines, ...one }: JournalCase): Promise<void> {
  const { window, dataDir } = scene.stage;
  const clicked = await calculateSample(window, one);
  await waitForSelector(window, '[data-yevmiye="kart"]');
  await afterPaint(window);
  const card = await readJournalCard(window);
  scene.check(
    one.file,
    { ...clicked, ...card, lines: lines.filter((line) => !card?.lines.includes(line)) },
    {
      example: true,
      calculate: true,
      balanced: true,
      unbalanced: 0,
      lines: [],
      overflow: false,
      disclaimer: true,
      dayanak: true,
      badText: [],
    },
  );
  await snapshot(window, dataDir, one.file);
}

/** Every calculator's suggested entries balance, hold the law's amounts and fit the screen. */
export async function smokeYevmiye(scene: Scene): Promise<void> {
  for (const one of CASES) await runCase(scene, one);
  await scene.stage.window.setSize(MIN_WINDOW);
  for (const one of CASES.filter(({ route }) => MIN_ROUTES.includes(route)))
    await runCase(scene, { ...one, file: one.file.replace('smoke-yevmiye-', 'smoke-yevmiye-min-') });
}

/** The entries that rest on a company's own records: a loan that ends early, foreign money at the year's end. */
export async function kayitlardanYevmiye(scene: Scene): Promise<void> {
  const bankId = await ownBank(scene, 'Erken Kapama Bankası');
  const companyId = await ownCompany(scene, { name: 'Dövizli Kredili A.Ş.' }, (id) => [
    {
      list: () => scene.call('products.list', { companyId: id }),
      archive: (change) => scene.call('products.setStatus', { ...change, companyId: id, status: 'arsiv' }),
    },
  ]);
  const periodId = await newPeriod(scene, companyId, 2025);
  await scene.call('products.create', {
    companyId,
    bankId,
    productType: 'Spot kredi',
    currency: 'TRY',
    usedAmountMinor: 640_000_00,
    maturityDate: '2027-06-30',
  });
  const text = mizanCsv([
    { accountCode: '102', accountName: 'Bankalar', debitBalance: 100_000, creditBalance: 0 },
    { accountCode: '500', accountName: 'Sermaye', debitBalance: 0, creditBalance: 100_000 },
  ]);
  const { run } = await analyzeMizanFile(
    scene,
    { companyId, periodId },
    'dovizli-mizan.csv',
    text,
    'Smoke testi: kur değerleme',
  );
  await scene.call('kur.manualEntry', {
    currency: 'KWD',
    rateDate: '2025-12-31',
    forexBuying: '130,25',
    forexSelling: '131,75',
  });
  await scene.call('kurDegerleme.kaydet', {
    runId: run.id,
    secenekler: {},
    version: null,
    hesaplar: [{ accountCode: '102', currency: 'KWD', foreignAmount: '1.000,50' }],
  });
  await select(scene, companyId, periodId);
  // 1.000,50 × 130,25 less the 100.000 of the books.
  await runCase(scene, {
    route: '/analiz/kur-degerleme',
    file: fileOf('kur-degerleme'),
    lines: ['102 30.315,13', '646 −30.315,13'],
  });

  const user = new User(scene.stage.window);
  await user.opens(TRIAL_ROUTES.earlySettlement);
  await user.chooses('Kredi', 'Erken Kapama Bankası');
  await user.writes('Kapama tutarı', '615.000');
  await user.writes('Kapama masrafı', '4.750,50');
  await user.presses('Hesapla');
  await runCase(scene, {
    route: TRIAL_ROUTES.earlySettlement,
    file: fileOf('erken-kapama'),
    lines: ['300 615.000,00', '780 4.750,50', '102 −619.750,50'],
  });
}
