import { DEPRECIATION_OBSTACLE } from '#shared/analiz/snapshot/extended-snapshot.ts';
import type { BalanceSheet } from '#shared/analiz/tablolar/balance/balance-sheet.ts';
import { tekduzenAccount } from '#shared/analiz/tablolar/chart/accounts.ts';
import { isAssetSection, sectionForClass } from '#shared/analiz/tablolar/chart/sections.ts';
import { groupChangeItemCode } from '#shared/analiz/tablolar/item-codes.ts';
import { tabloRef } from '#shared/analiz/tablolar/lines/source-refs.ts';
import { isUnder, sumOf } from '#shared/analiz/tablolar/lines/sums.ts';
import { combineSum } from '#shared/money/combine.ts';
import { Decimal, toMoney, ZERO } from '#shared/money/decimal.ts';
import { estimated, type Figure, missing, partial } from '#shared/money/figure.ts';
import { src } from '#shared/money/source-ref.ts';
import { formatTRY } from '#shared/text/display.ts';
import { foldChars } from '#shared/text/folding.ts';
import type { BookedAmount, CashflowLine, IndirectCashflow } from './cash-flow.ts';
import { commentsOf } from './comments.ts';
import { type PeriodDepreciation, REVALUATION_FUND, wasRestated } from './depreciation.ts';
import type { SaleGains } from './sale-gains.ts';

const DERIVED_NOTE = 'Açılış ve dönem sonu bilançosu arasındaki değişimden türetildi.';
const DEPRECIATION_NOTE = `Dönem amortismanı bulunamadı: ${DEPRECIATION_OBSTACLE}.`;
const DEPRECIATION = 'dönem amortismanı';
const SALE_GAINS = 'Menkul kıymet ve duran varlık satış kârı (-) veya zararı';

interface ItemSpec {
  label: string;
  groups: readonly string[];
}

const OPERATING: readonly ItemSpec[] = [
  { label: 'Ticari alacaklardaki değişim', groups: ['12', '22'] },
  { label: 'Stoklardaki ve inşaat maliyetlerindeki değişim', groups: ['15', '17'] },
  { label: 'Ticari borçlardaki değişim', groups: ['32', '42'] },
  { label: 'Alınan avanslardaki ve hakedişlerdeki değişim', groups: ['34', '35', '44'] },
  { label: 'Ödenecek vergi ve karşılıklardaki değişim', groups: ['36', '37', '47'] },
];
const SECURITIES: ItemSpec = {
  label: 'Menkul kıymet ve mali duran varlık hareketleri',
  groups: ['11', '24'],
};
const FIXED_ASSETS: ItemSpec = { label: 'Duran varlık yatırımları (net)', groups: ['25', '26', '27'] };
const DEBTS: ItemSpec = { label: 'Mali borçlardaki değişim', groups: ['30', '40'] };

/** What partners lend their company and take out of it is financing, as in the direct method (TMS 7 md. 17). */
const PARTNERS: AccountsSpec = {
  label: 'Ortaklara borçlar ve ortaklardan alacaklardaki değişim',
  accounts: ['131', '231', '331', '431'],
};
/** Money borrowed within a group is financing, money lent there an investment (TMS 7 md. 16 and 17). */
const FROM_AFFILIATES: AccountsSpec = {
  label: 'İştiraklere ve bağlı ortaklıklara borçlardaki değişim',
  accounts: ['332', '333', '432', '433'],
};
const TO_AFFILIATES: AccountsSpec = {
  label: 'İştiraklerden ve bağlı ortaklıklardan alacaklardaki değişim',
  accounts: ['132', '133', '232', '233'],
  // A dividend that a subsidiary still owes was never lent to it.
  except: /\b(temettu|kar payi)/,
};

interface AccountsSpec {
  label: string;
  accounts: readonly string[];
  /** Folded names of accounts that hold something else. */
  except?: RegExp;
}

const CASH_GROUP = '10';
const NAMED_GROUPS = [
  CASH_GROUP,
  ...[...OPERATING, SECURITIES, FIXED_ASSETS, DEBTS].flatMap(({ groups }) => groups),
];

export interface CashflowInput {
  sheet: BalanceSheet;
  opening: BalanceSheet;
  /** The period's net result. */
  netProfit: Figure;
  depreciation: PeriodDepreciation | null;
  gains: SaleGains;
  /** The tax on the result before, where that was still open. */
  earlierTax: BookedAmount;
  /** Fixed assets that came with a lease instead of a payment. */
  leased: Decimal;
}

interface Item {
  label: string;
  figure: Figure;
}

/** The cash that the period's result and the changes of the balance sheet brought or took. */
export function buildIndirectCashflow({
  sheet,
  opening,
  netProfit,
  depreciation,
  gains: { securities, fixedAssets },
  earlierTax,
  leased,
}: CashflowInput): IndirectCashflow {
  if (!netProfit.value)
    return noCashflow('Dönem net sonucu bilinmediği için dolaylı nakit akış tablosu üretilemedi.');
  const changes = groupChanges(sheet, opening);
  const derive = (spec: ItemSpec) => derivedItem(spec, changes);
  const equityGroups = [...changes.keys()].filter((code) => code.startsWith('5'));
  const otherGroups = [...changes.keys()].filter(
    (code) => !NAMED_GROUPS.includes(code) && !code.startsWith('5'),
  );

  const [partners, borrowed, lent] = [PARTNERS, FROM_AFFILIATES, TO_AFFILIATES].map((spec) =>
    accountsItem(spec, sheet, opening),
  ) as [Item, Item, Item];
  const ofGroup = (item: Item) => (item.figure.sources.length ? [item] : []);
  const operating: Item[] = [
    { label: 'Dönem net kârı (zararı)', figure: netProfit },
    depreciationItem(depreciation),
    ...bookedItem(SALE_GAINS, 'satış bedelinin tamamı yatırım faaliyetlerindedir.', {
      value: securities.value.plus(fixedAssets.value),
      sources: [...securities.sources, ...fixedAssets.sources],
    }),
    ...bookedItem(
      'Önceki yılın kârından ayrılan vergi',
      'açılış mizanında henüz ayrılmamıştı; özkaynaktan çıkışı ortaklara ödeme değildir.',
      earlierTax,
    ),
    ...OPERATING.map(derive),
    [partners, borrowed, lent].reduce(
      without,
      derive({ label: 'Diğer varlık ve borçlardaki değişim', groups: otherGroups }),
    ),
  ];
  const revaluation = revaluationOf(sheet, opening);
  const investing: Item[] = [
    withBooked(derive(SECURITIES), securities),
    withBooked(
      investmentItem(plus(derive(FIXED_ASSETS), revaluation.plus(leased)), depreciation),
      fixedAssets,
    ),
    ...ofGroup(lent),
  ];
  const financing: Item[] = [
    plus(derive(DEBTS), leased.negated()),
    partners,
    ...ofGroup(borrowed),
    // The period's result stands in equity too, but is no payment of the owners.
    plus(
      derive({ label: 'Sermaye, kâr payı ve diğer özkaynak hareketleri', groups: equityGroups }),
      ZERO.minus(netProfit.value).minus(revaluation).plus(earlierTax.value),
    ),
  ];
  const figures = {
    faaliyet: totalOf(operating, 'İşletme faaliyetlerinden nakit akışı'),
    yatirim: totalOf(investing, 'Yatırım faaliyetlerinden nakit akışı'),
    finansman: totalOf(financing, 'Finansman faaliyetlerinden nakit akışı'),
  };
  const flow = sumOf(Object.values(figures), ({ value }) => value ?? ZERO);
  const balanceChange = changes.get(CASH_GROUP) ?? ZERO;
  const difference = toMoney(flow.minus(balanceChange));
  return {
    available: true,
    reason: null,
    lines: [
      ...partLines('İşletme faaliyetleri', operating, 'İşletme faaliyetlerinden net nakit', figures.faaliyet),
      ...partLines('Yatırım faaliyetleri', investing, 'Yatırım faaliyetlerinden net nakit', figures.yatirim),
      ...partLines(
        'Finansman faaliyetleri',
        financing,
        'Finansman faaliyetlerinden net nakit',
        figures.finansman,
      ),
      { kind: 'TOPLAM', label: 'Nakitteki net değişim', amount: toMoney(flow), note: null, sources: [] },
    ],
    faaliyetNakit: wholeOf(figures.faaliyet),
    yatirimNakit: wholeOf(figures.yatirim),
    finansmanNakit: wholeOf(figures.finansman),
    figures,
    bilancoNakitDegisimi: balanceChange,
    fark: difference,
    yorum: [
      ...commentsOf(figures, netProfit.value, difference),
      ...(revaluation.isZero() ? [] : [revaluationNote(revaluation)]),
      ...(leased.isZero() ? [] : [leasedNote(leased)]),
      ...(restatedIn(sheet, opening) ? [RESTATED_NOTE] : []),
    ],
  };
}

/** A flow that lacks the depreciation is shown as a part, but nothing may be measured by it. */
const wholeOf = ({ status, value }: Figure): Decimal | null => (status === 'kismi' ? null : value);

export function noCashflow(reason: string): IndirectCashflow {
  const none = missing(reason, [], [], 'para');
  return {
    available: false,
    reason,
    lines: [],
    faaliyetNakit: null,
    yatirimNakit: null,
    finansmanNakit: null,
    figures: { faaliyet: none, yatirim: none, finansman: none },
    bilancoNakitDegisimi: null,
    fark: null,
    yorum: [],
  };
}

const RESTATED_NOTE =
  'Dönemde enflasyon düzeltmesi farkı kaydedilmiş (502, 503, 648, 658 veya 698): düzeltme nakit hareketi değildir, ama yukarıdaki yatırım, finansman ve işletme tutarlarına girer.';

const revaluationNote = (amount: Decimal) =>
  `Duran varlıkların yeniden değerleme artışı (${REVALUATION_FUND}) ${formatTRY(amount)} nakit hareketi değildir; yatırım ve finansman tutarlarına katılmadı.`;

const leasedNote = (amount: Decimal) =>
  `Finansal kiralamayla edinilen ${formatTRY(amount)} duran varlık için nakit ödenmedi; yatırım ve finansman tutarlarına katılmadı, kira ödemeleri mali borçlardadır.`;

const balanceOf = ({ sections }: BalanceSheet, accounts: readonly string[], except?: RegExp) =>
  sumOf(
    sections.flatMap(({ groups }) => groups.flatMap(({ sources }) => sources)),
    ({ lineRef: { accountCode, accountName }, amount }) =>
      isUnder(accountCode, accounts) && !except?.test(foldChars(accountName)) ? amount : ZERO,
  );

/** What raised the fixed assets and the equity without any payment. The fund shrinks when it is turned into capital. */
const revaluationOf = (sheet: BalanceSheet, opening: BalanceSheet): Decimal =>
  Decimal.max(ZERO, balanceOf(sheet, [REVALUATION_FUND]).minus(balanceOf(opening, [REVALUATION_FUND])));

const restatedIn = (sheet: BalanceSheet, opening: BalanceSheet): boolean =>
  wasRestated(
    (accounts) => balanceOf(sheet, accounts),
    (accounts) => balanceOf(opening, accounts),
  );

/** By how much each group grew, those that only one of the two sheets has included. */
function groupChanges(sheet: BalanceSheet, opening: BalanceSheet): Map<string, Decimal> {
  const changes = new Map<string, Decimal>();
  const add = ({ sections }: BalanceSheet, amountOf: (amount: Decimal) => Decimal) => {
    for (const { groupCode, amount } of sections.flatMap(({ groups }) => groups))
      changes.set(groupCode, (changes.get(groupCode) ?? ZERO).plus(amountOf(amount)));
  };
  add(sheet, (amount) => amount);
  add(opening, (amount) => ZERO.minus(amount));
  return changes;
}

/** More assets cost cash, more debts and equity bring it. */
function cashEffect(groupCode: string, change: Decimal): Decimal {
  const section = sectionForClass(groupCode.charAt(0));
  return section && isAssetSection(section) ? ZERO.minus(change) : change;
}

function derivedItem({ label, groups }: ItemSpec, changes: ReadonlyMap<string, Decimal>): Item {
  const known = groups.map((code) => ({ code, change: changes.get(code) ?? ZERO }));
  const value = toMoney(sumOf(known, ({ code, change }) => cashEffect(code, change)));
  const sources = known.map(({ code, change }) =>
    tabloRef(groupChangeItemCode(code), `${code} grubu (açılışa göre fark)`, change),
  );
  return { label, figure: estimated(value, sources, `${label}: ${DERIVED_NOTE}`, 'para') };
}

const depreciationItem = (depreciation: PeriodDepreciation | null): Item => {
  const label = 'Dönem amortismanı';
  const figure = depreciation
    ? estimated(depreciation.value, depreciation.sources, `${label}: ${DERIVED_NOTE}`, 'para')
    : missing(DEPRECIATION_NOTE, [], [DEPRECIATION], 'para');
  return { label, figure };
};

/** An amount of the result or the equity that moved no cash where it stands. */
const bookedItem = (label: string, why: string, { value, sources }: BookedAmount): Item[] =>
  value.isZero() ? [] : [{ label, figure: estimated(value.negated(), sources, `${label}: ${why}`, 'para') }];

const withBooked = ({ label, figure }: Item, { value, sources }: BookedAmount): Item =>
  plus({ label, figure: { ...figure, sources: [...figure.sources, ...sources] } }, value);

/** Fixed assets stand net of depreciation: what was bought is their growth and what was written off. */
function investmentItem({ label, figure }: Item, depreciation: PeriodDepreciation | null): Item {
  const { value, sources } = figure;
  if (!value || !depreciation) {
    const note = `${label}: ${DEPRECIATION_NOTE} ${DERIVED_NOTE}`;
    return { label, figure: partial(value ?? ZERO, sources, [DEPRECIATION], 'para', note) };
  }
  const bought = toMoney(value.minus(depreciation.value));
  return { label, figure: { ...figure, value: bought, sources: [...sources, ...depreciation.sources] } };
}

function accountsItem(
  { label, accounts, except }: AccountsSpec,
  sheet: BalanceSheet,
  opening: BalanceSheet,
): Item {
  const changes = accounts
    .map((code) => ({
      code,
      change: toMoney(balanceOf(sheet, [code], except).minus(balanceOf(opening, [code], except))),
    }))
    .filter(({ change }) => !change.isZero());
  const value = toMoney(sumOf(changes, ({ code, change }) => cashEffect(code, change)));
  const sources = changes.map(({ code, change }) =>
    src('mizan', code, `${code} ${tekduzenAccount(code)?.name ?? ''} (açılışa göre fark)`, {
      amount: change,
    }),
  );
  return { label, figure: estimated(value, sources, `${label}: ${DERIVED_NOTE}`, 'para') };
}

/** An item whose groups also hold the accounts of another one. */
function without({ label, figure }: Item, other: Item): Item {
  const taken = other.figure.sources.map(({ amount = ZERO, ...source }) => ({
    ...source,
    amount: amount.negated(),
  }));
  const value = figure.value && toMoney(figure.value.minus(other.figure.value ?? ZERO));
  return { label, figure: { ...figure, value, sources: [...figure.sources, ...taken] } };
}

const plus = ({ label, figure }: Item, amount: Decimal): Item => ({
  label,
  figure: { ...figure, value: figure.value && toMoney(figure.value.plus(amount)) },
});

const totalOf = (items: readonly Item[], label: string): Figure =>
  combineSum(
    items.map(({ figure }) => figure),
    'para',
    label,
  );

const lineOf = (kind: CashflowLine['kind'], { label, figure }: Item): CashflowLine => ({
  kind,
  label,
  amount: figure.value,
  note: figure.note ?? null,
  sources: figure.sources,
});

const partLines = (
  heading: string,
  items: readonly Item[],
  totalLabel: string,
  total: Figure,
): CashflowLine[] => [
  { kind: 'BASLIK', label: heading, amount: null, note: null, sources: [] },
  ...items.map((item) => lineOf('KALEM', item)),
  lineOf('TOPLAM', { label: totalLabel, figure: total }),
];
