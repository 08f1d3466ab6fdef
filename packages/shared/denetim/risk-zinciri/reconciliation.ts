// The same amounts as the trial balance, the statements and the corporate tax return give them.

import { buildBalanceSheet } from '../../analiz/tablolar/balance/build.ts';
import { buildIncomeStatement } from '../../analiz/tablolar/income/build.ts';
import { allocateUnreflected } from '../../analiz/tablolar/income/unreflected-costs.ts';
import {
  BALANCE_NET_PROFIT_ITEM_CODE,
  COST_OF_SALES_ITEM_CODE,
  EQUITY_ITEM_CODE,
  NET_PROFIT_ITEM_CODE,
  TOTAL_ITEM_CODES,
} from '../../analiz/tablolar/item-codes.ts';
import type { ParsedMizanLine } from '../../analiz/tablolar/lines/parsed-mizan.ts';
import { mizanRef } from '../../analiz/tablolar/lines/source-refs.ts';
import { creditNetOf, debitNetOf, linesUnder, sumOf } from '../../analiz/tablolar/lines/sums.ts';
import { type Decimal, toMoney, toRatio, ZERO } from '../../money/decimal.ts';
import { defined } from '../../money/defined.ts';
import { type Figure, figure, missing } from '../../money/figure.ts';
import { type SourceRef, src } from '../../money/source-ref.ts';
import { EMPTY_VALUE, formatTRY } from '../../text/display.ts';
import type { ReconStatus } from './labels.ts';

/**
 * In lira and inclusive: a difference of 1.00 agrees, 1.01 does not.
 */
const TOLERANCE_TL = 1;
/**
 * Counts per set of accounts, so a side made of two sets may name up to twice as many.
 */
const SOURCES_SHOWN = 25;

/**
 * The flag credit picks the side that counts as positive. Sales take 60 and 61 together, so
 * deductions on the debit side lower them: 1,000 less 100 gives 900. The profit names 691 and not
 * the whole of 69, which keeps 690 and 692 out of the sum. acikSonuc has no row in ITEMS; it is
 * added to equity when the result was derived.
 */
const DOCUMENT_RECON_ACCOUNTS = defined(
  {
    aktif: { prefixes: ['1', '2'], credit: false },
    borclar: { prefixes: ['3', '4'], credit: true },
    ozkaynak: { prefixes: ['5'], credit: true },
    acikSonuc: { prefixes: ['6', '7'], credit: true },
    satislar: { prefixes: ['60', '61'], credit: true },
    maliyet: { prefixes: ['62'], credit: true },
    kar: { prefixes: ['60', '61', '62', '63', '64', '65', '66', '67', '68', '691', '7'], credit: true },
  },
  'Tekdüzen Hesap Planı hesap sınıfları ve grupları.',
  '2026-01-01',
);
type SetKey = keyof typeof DOCUMENT_RECON_ACCOUNTS.value;

/**
 * The cause and the place to look are given to a test whose sides differ; compare leaves them null
 * for sides that agree.
 */
const GROUPS = {
  mizan_tablo: {
    label: 'Mizan ↔ mali tablolar',
    possibleCause:
      'Hesap planı dışındaki bir hesap tabloya girmemiş ya da bir tutar başka kalemde gösterilmiş olabilir.',
    checkSource: 'Mizanın ilgili hesapları ve mali tablonun kalem dökümü.',
  },
  tablo_tablo: {
    label: 'Bilanço ↔ gelir tablosu',
    possibleCause: 'Kapanış kaydı eksik olabilir ya da önceki yılın sonucu 59 grubunda kalmış olabilir.',
    checkSource: '590, 591, 690 ve 692 hesaplarının muavini.',
  },
  tablo_beyanname: {
    label: 'Mali tablolar ↔ beyanname',
    possibleCause:
      'Beyannameden sonra kayıt yapılmış ya da beyannameye başka bir mizanın tabloları eklenmiş olabilir.',
    checkSource: 'Kurumlar vergisi beyannamesinin bilanço ve gelir tablosu ekleri ile kesin mizan.',
  },
};
type ReconGroup = keyof typeof GROUPS;

/** The cost of sales is compared as the statement shows it, below zero. */
const ITEMS: readonly { key: SetKey; name: string; codes: readonly string[] }[] = [
  { key: 'aktif', name: 'Aktif toplamı', codes: [TOTAL_ITEM_CODES.assets] },
  { key: 'borclar', name: 'Yabancı kaynaklar', codes: ['PASIF.KVYK', 'PASIF.UVYK'] },
  { key: 'ozkaynak', name: 'Özkaynaklar', codes: [EQUITY_ITEM_CODE] },
  { key: 'satislar', name: 'Net satışlar', codes: ['GT.NET_SATIS'] },
  { key: 'maliyet', name: 'Satışların maliyeti', codes: [COST_OF_SALES_ITEM_CODE] },
  { key: 'kar', name: 'Dönem net kârı', codes: [NET_PROFIT_ITEM_CODE] },
];

export interface ReconSide {
  label: string;
  /**
   * Null means that no amount was found, which is not the same as a zero that was found.
   */
  value: Decimal | null;
  sources: readonly SourceRef[];
}

export interface ReconTest {
  code: string;
  group: ReconGroup;
  groupLabel: string;
  title: string;
  left: ReconSide;
  right: ReconSide;
  difference: Figure;
  /**
   * A fraction of the right side's absolute value, missing where that side is zero.
   */
  differencePct: Figure;
  status: ReconStatus;
  possibleCause: string | null;
  checkSource: string | null;
  note: string | null;
  /**
   * The code of the run's own check that already covers this test; resultTest sets it.
   */
  existingCheck: string | null;
}
type TestName = Pick<ReconTest, 'code' | 'group' | 'title'>;

export interface StatementAmount {
  itemCode: string;
  label: string;
  amount: Decimal | null;
}

/**
 * Adds up the accounts under the prefixes of one set and names them as sources.
 */
function accountSetSum(lines: readonly ParsedMizanLine[], key: SetKey, label: string) {
  const { prefixes, credit } = DOCUMENT_RECON_ACCOUNTS.value[key];
  const netOf = credit ? creditNetOf : debitNetOf;
  // Accounts that net to zero change no sum and would use up places among the named sources.
  const own = linesUnder(lines, prefixes).filter((line) => !netOf(line).isZero());
  const sources = own.slice(0, SOURCES_SHOWN).map((line) => mizanRef(line, netOf(line)));
  // With 30 accounts, 25 are named and one more entry says that the rest was shortened. The sum
  // below still covers all 30.
  if (own.length > SOURCES_SHOWN) sources.push(src('hesap', key, `${label}: diğer satırlar kısaltıldı`));
  return { value: toMoney(sumOf(own, netOf)), sources };
}

function mizanSide(lines: readonly ParsedMizanLine[], keys: readonly SetKey[], label: string): ReconSide {
  const sums = keys.map((key) => accountSetSum(lines, key, label));
  // The sides of all sets are added as they stand, so the sets joined here must count the same
  // side as positive.
  return { label, value: sumOf(sums, ({ value }) => value), sources: sums.flatMap(({ sources }) => sources) };
}

/** Costs of production that still stand in class 7 are cost of sales in the statement too. */
function withUnreflected(side: ReconSide, lines: readonly ParsedMizanLine[]): ReconSide {
  // Open costs meant for another target than the cost of sales leave the side as it was.
  const open = allocateUnreflected(lines).find(({ target }) => target === 'SMM');
  if (!open) return side;
  // Turned negative because this side holds cost below zero: −600 booked in 62 and 150 still open
  // give −750.
  const amount = open.amount.neg();
  const source = src('hesap', 'yansitilmamis', `Yansıtılmamış maliyetler (${open.accountsLabel})`, {
    amount,
  });
  // Builds a new side and leaves the one passed in unchanged. The open costs also get their own
  // source, so the added amount can be traced.
  return { ...side, value: amount.plus(side.value ?? ZERO), sources: [...side.sources, source] };
}

/**
 * Finds the amounts of the given item codes and adds them. The kind tells later which document the
 * sources are from: "tablo" for the run's statements, "girdi" for the declaration.
 */
function statementSide(
  lines: readonly StatementAmount[],
  codes: readonly string[],
  label: string,
  kind = 'tablo',
): ReconSide {
  const found = codes.flatMap((code) => {
    const line = lines.find(({ itemCode }) => itemCode === code);
    // A code without a line or without an amount is passed over. A zero amount is an object and
    // counts as found.
    return line?.amount ? src(kind, code, line.label, { amount: line.amount }) : [];
  });
  return {
    label,
    value: found.length ? toMoney(sumOf(found, ({ amount = ZERO }) => amount)) : null,
    sources: found,
  };
}

/**
 * Builds both statements from the declaration's lines and lists them in the form of the run's own,
 * so that statementSide can read either.
 */
function statementAmountsOf(lines: readonly ParsedMizanLine[]): StatementAmount[] {
  const sheet = buildBalanceSheet(lines);
  const income = buildIncomeStatement(lines);
  // Without any account of classes 1 to 5 the balance sheet items are left out, so their tests
  // report a missing side instead of comparing with an empty sheet.
  const hasSheet = linesUnder(lines, ['1', '2', '3', '4', '5']).length > 0;
  const ofSheet = [
    { itemCode: TOTAL_ITEM_CODES.assets, label: 'Aktif toplamı', amount: sheet.totalAssets },
    ...sheet.sections.map(({ itemCode, label, total }) => ({ itemCode, label, amount: total })),
  ];
  return [...(hasSheet ? ofSheet : []), ...(income.available ? income.lines : [])];
}

const NO_SIDE: ReconSide = { label: EMPTY_VALUE, value: null, sources: [] };

/**
 * A test that could not be made still returns a full result, with the reason in both figures and
 * in the note.
 */
const skipped = (
  test: TestName,
  reason: string,
  names: string[] = [],
  sources: SourceRef[] = [],
): ReconTest => ({
  ...test,
  groupLabel: GROUPS[test.group].label,
  left: NO_SIDE,
  right: NO_SIDE,
  difference: missing(reason, sources, names, 'para'),
  differencePct: missing(reason, [], names, 'yuzde'),
  status: 'karsilastirilamadi',
  possibleCause: null,
  checkSource: null,
  note: reason,
  existingCheck: null,
});

/**
 * Measures left minus right and decides between agreement and difference.
 */
function compare(test: TestName, left: ReconSide, right: ReconSide): ReconTest {
  const sources = [...left.sources, ...right.sources];
  if (!left.value || !right.value) {
    // Names the side that is missing, and the left one if both are. The sides are put back over
    // the placeholders of skipped, as lacksSide in the chain needs to see which of them has an
    // amount.
    const { label } = left.value ? right : left;
    return {
      ...skipped(test, `${label} bulunamadığı için karşılaştırılamadı.`, [label], sources),
      left,
      right,
    };
  }
  const { label: groupLabel, possibleCause, checkSource } = GROUPS[test.group];
  const difference = toMoney(left.value.minus(right.value));
  // The percentage keeps the sign of the difference, since it is divided by an absolute value:
  // −750 against −600 differ by −150, which is −0.25.
  const measured = {
    ...test,
    groupLabel,
    left,
    right,
    existingCheck: null,
    difference: figure(difference, sources, { unit: 'para' }),
    differencePct: right.value.isZero()
      ? missing('Sağ taraf sıfır olduğu için fark yüzdesi hesaplanmadı.', [], [], 'yuzde')
      : figure(toRatio(difference.div(right.value.abs())), [], { unit: 'yuzde' }),
  };
  // The direction of the difference plays no part in the verdict.
  return difference.abs().lte(TOLERANCE_TL)
    ? {
        ...measured,
        status: 'uyumlu',
        possibleCause: null,
        checkSource: null,
        note: `İki taraf ${TOLERANCE_TL} TL tolerans içinde uyumlu.`,
      }
    : {
        ...measured,
        status: 'fark',
        possibleCause,
        checkSource,
        note: `Fark ${formatTRY(difference.abs())}. Bu fark ayrıca kontrol edilmesi gereken bir mutabakat göstergesidir.`,
      };
}

interface ReconInput {
  /** None where the run was made from statements and not from a trial balance. */
  lines: readonly ParsedMizanLine[] | null;
  statements: readonly StatementAmount[];
  /** The balance sheet took the period's result from the open accounts. */
  derivedResult: boolean;
  existingChecks: readonly { checkCode: string; message: string }[];
  /** Its lines, or why there are none to compare with. */
  declaration: readonly ParsedMizanLine[] | string;
}

function resultTest({ statements, derivedResult, existingChecks }: ReconInput): ReconTest {
  const name = {
    code: 'BILANCO_GELIR_SONUC',
    group: 'tablo_tablo',
    title: 'Dönem sonucu: bilanço ↔ gelir tablosu',
  } as const;
  // Has to come before the comparison: both sides would rest on the same open accounts and could
  // agree without proving anything.
  if (derivedResult)
    return skipped(
      name,
      'Bilançodaki dönem sonucu açık gelir ve gider hesaplarından türetildiği için bağımsız bir karşılaştırma yapılamaz.',
    );
  const compared = compare(
    name,
    statementSide(statements, [BALANCE_NET_PROFIT_ITEM_CODE], 'Bilançodaki dönem sonucu'),
    statementSide(statements, [NET_PROFIT_ITEM_CODE], 'Gelir tablosundaki dönem sonucu'),
  );
  // The run's own check has made its finding already.
  const check = existingChecks.find(({ checkCode }) => checkCode === 'GT_BILANCO_UYUMU');
  // The sides and the difference stay as compared, while the status is replaced. As it is no
  // longer "fark", the chain makes no second finding of it.
  return check
    ? { ...compared, status: 'mevcut_kontrol', existingCheck: check.checkCode, note: check.message }
    : compared;
}

/**
 * Returns 13 tests whatever the input: six of trial balance against statements, one of the
 * period's result, six of statements against the declaration. Tests that cannot be made are kept
 * as skipped, so the list has the same codes in the same order each time.
 */
export function runDocumentReconciliation(input: ReconInput) {
  const { lines, statements, derivedResult, declaration } = input;
  // A text is the reason why there is no declaration and is passed on to each of its six tests.
  // Otherwise the statements are built once for all of them.
  const declared = typeof declaration === 'string' ? declaration : statementAmountsOf(declaration);
  const shown = ({ name, codes }: (typeof ITEMS)[number]) =>
    statementSide(statements, codes, `${name} (mali tablo)`);
  const tests = [
    ...ITEMS.map((item) => {
      // The key becomes part of the code, as in MIZAN_AKTIF, and through it of the finding's id,
      // so renaming a key changes both. toUpperCase follows no locale, which keeps the plain I.
      const name = {
        code: `MIZAN_${item.key.toUpperCase()}`,
        group: 'mizan_tablo',
        title: `${item.name}: mizan ↔ mali tablo`,
      } as const;
      if (!lines)
        return skipped(
          name,
          'Analiz bir mizandan değil, hazır mali tablolardan yapıldığı için karşılaştırılacak mizan yok.',
        );
      // When the balance sheet took its result from open accounts, its equity already contains
      // them. Class 5 alone would then fall short: 500 in class 5 and 80 still open in 6 and 7
      // must be set against 580.
      const keys: SetKey[] =
        item.key === 'ozkaynak' && derivedResult ? ['ozkaynak', 'acikSonuc'] : [item.key];
      const booked = mizanSide(lines, keys, `${item.name} (mizan)`);
      // The profit needs no such addition, as its set already includes class 7.
      return compare(name, item.key === 'maliyet' ? withUnreflected(booked, lines) : booked, shown(item));
    }),
    resultTest(input),
    ...ITEMS.map((item) => {
      const name = {
        code: `BEYAN_${item.key.toUpperCase()}`,
        group: 'tablo_beyanname',
        title: `${item.name}: mali tablo ↔ beyanname`,
      } as const;
      return typeof declared === 'string'
        ? skipped(name, declared)
        : compare(
            name,
            shown(item),
            statementSide(declared, item.codes, `${item.name} (beyanname)`, 'girdi'),
          );
    }),
  ];
  // One counter for each status, starting at zero, so a status that does not occur is still
  // reported.
  const summary = { uyumlu: 0, fark: 0, karsilastirilamadi: 0, mevcut_kontrol: 0 };
  for (const { status } of tests) summary[status]++;
  return { tests, summary };
}
