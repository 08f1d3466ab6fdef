/*
 * Turns the valued lines of foreign currency accounts into totals, a proposed journal entry and a
 * verdict for the closing checklist. `revaluationLines` supplies each line's difference, status
 * and counter-account; `summed` counts the statuses, totals gain, loss and net, and has the
 * journal built from the same lines. A difference is signed as a debit: above zero it is a gain,
 * below zero a loss. The checklist verdict needs only the summary, without lines and journal.
 */
import { canonicalCode } from '#shared/analiz/accounts/account-code.ts';
import { hasBalance } from '#shared/analiz/tablolar/lines/group-sum.ts';
import type { ParsedMizanLine } from '#shared/analiz/tablolar/lines/parsed-mizan.ts';
import { isUnder, sumOf } from '#shared/analiz/tablolar/lines/sums.ts';
import type { Steps } from '#shared/data/steps.ts';
import { type Decimal, ZERO } from '#shared/money/decimal.ts';
import { type Figure, figure, missing, partial } from '#shared/money/figure.ts';
import { decimalToMinor } from '#shared/money/minor.ts';
import { formatDate } from '#shared/text/dates.ts';
import { formatInteger, formatNumber, formatTRY } from '#shared/text/display.ts';
import {
  isAccountCode,
  type JournalEntryProposal,
  verifyJournalProposal,
} from '#shared/vergi/yevmiye/proposal.ts';
import {
  KUR_FARKI_YUVARLAMASI,
  type KurDegerlemeGirdisi,
  type KurDegerlemeSatiri,
  revaluationLines,
} from './lines.ts';

const RULE = 'VUK md. 280; dönem sonunda kayıtlı TCMB ya da elle girilen kur, ekranda seçilen kur türüyle.';
/**
 * The order here is the order of the closing lines in the entry. A counter-account that isn't
 * listed would get no line, and its differences would stand in the entry without an opposite side.
 */
const COUNTER_ACCOUNTS = [
  ['656', 'Kambiyo Zararları'],
  ['780', 'Finansman Giderleri'],
  ['646', 'Kambiyo Kârları'],
] as const;

type Lines = readonly KurDegerlemeSatiri[];

/**
 * Prefixes of account codes, matched with `isUnder`, so 253 falls under 25.
 */
const FIXED_ASSETS = ['25', '26'];
/** Loans and suppliers, by which assets are bought. */
const DEBTS = ['30', '32', '40', '42'];
const PART_OF_COST =
  'Kur farkının tamamı gelir ya da gider sayılmıştır. Bu yıl aktife giren makine, bina gibi bir varlığın borcuna düşen kısmı gider değildir; varlığın maliyetine yazın (VUK md. 262).';

export const isFixedAsset = ({ accountCode }: Pick<ParsedMizanLine, 'accountCode'>): boolean =>
  isUnder(accountCode, FIXED_ASSETS);

const computed = (lines: Lines) => lines.filter(({ difference }) => difference.value !== null);
/**
 * An unknown difference counts as zero here. Where that matters, filter with `computed` first or
 * look at the status.
 */
const differenceOf = ({ difference }: KurDegerlemeSatiri) => difference.value ?? ZERO;
const countOf = (lines: Lines, status: KurDegerlemeSatiri['status']) =>
  lines.filter((line) => line.status === status).length;

/**
 * `partOf` picks the share of each difference that belongs to the total. With differences of 200
 * and −50 the gain is 200, the loss 50 and the net 150.
 */
function totalFigure(lines: Lines, partOf: (difference: Decimal) => Decimal, label: string): Figure {
  // Chosen by status, while `valued` goes by the value. A line that awaits checking but has a
  // difference is therefore both summed and named as open.
  const names = lines.flatMap(({ status, accountCode }) =>
    status === 'eksik' || status === 'dogrulanmali' ? accountCode : [],
  );
  const valued = computed(lines);
  // Nothing to value is different from something that can't be valued yet: this case is marked
  // `notCalculable` and names no missing account.
  if (!names.length && !valued.length)
    return { ...missing('Değerlenecek dövizli hesap yok.', [], [], 'para'), notCalculable: true };
  if (!valued.length)
    return missing(
      `${label} hesaplanamadı: hiçbir hesabın döviz tutarı ve kuru birlikte bilinmiyor.`,
      [],
      names,
      'para',
    );
  const total = sumOf(valued, (line) => partOf(differenceOf(line)));
  // Only lines that add to this total are cited, each by its first source. A line with a loss thus
  // doesn't appear among the sources of the gain.
  const sources = valued
    .filter((line) => !partOf(differenceOf(line)).isZero())
    .flatMap(({ difference }) => difference.sources.slice(0, 1));
  // Has to come before the check for old rates: a total with open accounts is reported as partial,
  // even if some of its rates are old as well.
  if (names.length)
    return partial(
      total,
      sources,
      names,
      'para',
      `${label} kısmidir: ${names.length} hesabın değerlemesi eksik.`,
    );
  return figure(total, sources, {
    unit: 'para',
    ...(countOf(valued, 'tahmini') > 0 && {
      status: 'tahmini',
      note: `${label} tahminidir: bazı kurlar değerleme gününden eski.`,
    }),
  });
}

function buildJournal(lines: Lines, date: string, holdsFixedAssets: boolean): JournalEntryProposal[] {
  const moving = lines.filter(({ counterAccount }) => counterAccount);
  if (!moving.length) return [];
  // One signed amount becomes two columns in kuruş: 200 gives a debit of 20,000, −200 a credit of
  // 20,000, and zero leaves both empty.
  const sides = (debit: Decimal) => ({
    debit: debit.gt(0) ? decimalToMinor(debit) : null,
    credit: debit.lt(0) ? decimalToMinor(debit.neg()) : null,
  });
  const open = countOf(lines, 'eksik');
  const entry: JournalEntryProposal = {
    key: 'KUR_DEGERLEME',
    title: 'Dönem sonu kur değerlemesi',
    date,
    description: `${formatDate(date)} dönem sonu yabancı para değerlemesi (VUK md. 280)`,
    lines: [
      ...moving.map((line) => ({
        // As the company's own program writes it, unless an entry can't hold that.
        account: isAccountCode(line.accountCode) ? line.accountCode : canonicalCode(line.accountCode),
        name: line.accountName || line.accountCode,
        ...sides(differenceOf(line)),
        note: `${formatNumber(line.foreignAmount)} ${line.currency} × ${formatNumber(line.rate.value, 4)}`,
      })),
      ...COUNTER_ACCOUNTS.flatMap(([account, name]) => {
        // Each counter-account takes the negated sum of its own lines. Differences of 200 and 100
        // against 646 give it −300, a credit of 30,000.
        const own = moving.filter(({ counterAccount }) => counterAccount === account);
        return own.length ? { account, name, ...sides(sumOf(own, differenceOf).neg()) } : [];
      }),
    ],
    basis:
      'VUK md. 280 (yabancı paralar ve dövizli alacak ve borçlar); 1 Sıra No.lu MSUGT 646 Kambiyo Kârları, 656 Kambiyo Zararları, 780 Finansman Giderleri.',
    assumptions: [
      `Değerleme kuru: ${RULE}`,
      'Tutarlar kuruşa yuvarlanmıştır (HALF_UP); her hesap ayrı yuvarlanır, karşı hesap satırları bu tutarların toplamıdır.',
      ...(holdsFixedAssets && moving.some(({ accountCode }) => isUnder(accountCode, DEBTS))
        ? [PART_OF_COST]
        : []),
      ...(open
        ? [
            `${open} hesabın döviz tutarı, cinsi veya kuru eksik olduğu için bu öneride yer almıyor; eksikler tamamlanınca öneri yeniden üretilir.`,
          ]
        : []),
      ...(countOf(moving, 'tahmini')
        ? ['Bazı satırlardaki kur değerleme gününden eski; kaydı girmeden önce dönem sonu kurunu doğrulayın.']
        : []),
    ],
  };
  // An entry about which the check reports anything is withheld whole, so callers get either one
  // entry or an empty list.
  return verifyJournalProposal(entry).length ? [] : [entry];
}

export function* kurDegerlemesi(input: KurDegerlemeGirdisi): Steps<KurDegerlemeSonucu> {
  const { valuationDate } = input;
  const lines = yield* revaluationLines(input);
  // Hands control back to the caller once more between valuing the lines and summing them up.
  yield;
  // Asks the books and not the valued lines, since a machine booked in lira needs no valuation of
  // its own.
  const holdsFixedAssets = input.lines.some((line) => isFixedAsset(line) && hasBalance(line));
  return summed(lines, valuationDate, holdsFixedAssets);
}

function summed(lines: Lines, valuationDate: string, holdsFixedAssets: boolean) {
  // Accounts out of scope are left out of the booked total, as they are out of `lineCount`. Those
  // with missing inputs stay in.
  const held = lines.flatMap(({ status, recorded }) => (status === 'kapsam_disi' ? [] : recorded));
  return {
    valuationDate,
    lines,
    lineCount: lines.length - countOf(lines, 'kapsam_disi'),
    missingCount: countOf(lines, 'eksik'),
    reviewCount: countOf(lines, 'dogrulanmali'),
    estimatedCount: countOf(lines, 'tahmini'),
    differenceCount: lines.filter((line) => differenceOf(line).abs().gt(KUR_FARKI_YUVARLAMASI.value)).length,
    recorded: figure(
      sumOf(held, ({ value }) => value ?? ZERO),
      held.flatMap(({ sources }) => sources),
      { unit: 'para' },
    ),
    gain: totalFigure(lines, (difference) => (difference.gt(0) ? difference : ZERO), 'Kambiyo kârı'),
    loss: totalFigure(lines, (difference) => (difference.lt(0) ? difference.neg() : ZERO), 'Kambiyo zararı'),
    net: totalFigure(lines, (difference) => difference, 'Net kur farkı'),
    journal: buildJournal(lines, valuationDate, holdsFixedAssets),
  };
}
/**
 * Derived from `summed`, so a field added there reaches this type and the summary by itself.
 */
export type KurDegerlemeSonucu = ReturnType<typeof summed>;
export type KurDegerlemeOzeti = Omit<KurDegerlemeSonucu, 'lines' | 'journal'>;

/** What the closing checklist makes of a revaluation; open inputs outrank differences. */
export function kurDegerlemeKapanisKarari(summary: KurDegerlemeOzeti | null | undefined) {
  // No summary and no account in scope both give null, which leaves the checklist without a
  // verdict from here.
  if (!summary?.lineCount) return null;
  const { lineCount: n, missingCount, reviewCount, differenceCount, estimatedCount, net } = summary;
  // A line has one status, so the two counts never overlap: one missing and one to check among
  // five accounts is told as 2 of 5.
  if (missingCount + reviewCount)
    return {
      durum: 'belirlenemedi',
      message: `Kur Değerlemesi ekranında ${n} dövizli hesabın ${missingCount + reviewCount} tanesinde döviz tutarı, cinsi veya kur eksik ya da girdi doğrulanmalı; değerleme farkı kesinleşmedi.`,
      recommendation:
        'Kur Değerlemesi ekranında eksik döviz tutarlarını girin, "doğrulanmalı" satırları kontrol edin ya da dönem sonu kurunu çekin.',
    } as const;
  if (differenceCount)
    return {
      durum: 'yapilmamis',
      message: `Kur Değerlemesi ekranındaki ${n} dövizli hesabın ${differenceCount} tanesinde kayıtlı TL karşılığı dönem sonu kuruyla değerlenmiş tutardan farklı; net fark ${formatTRY(net.value)}. Değerleme kaydı yapılmamış ya da eksik görünüyor.`,
      recommendation:
        'Kur Değerlemesi ekranındaki 646 / 656 yevmiye önerisini muhasebe programınızda kaydedin, sonra mizanı yeniden yükleyin (VUK md. 280).',
    } as const;
  // Old rates don't change the verdict; they only change the message, which then asks for a new
  // check.
  return {
    durum: 'yapilmis',
    message: estimatedCount
      ? `Kur Değerlemesi ekranındaki ${formatInteger(n)} dövizli hesapta fark yok; ancak ${formatInteger(estimatedCount)} hesap değerleme gününden eski kurla hesaplandı (yapılmış, eski kurla). Dönem sonu kurunu çekip yeniden kontrol edin.`
      : `Kur Değerlemesi ekranındaki ${n} dövizli hesabın TL karşılığı dönem sonu kuruyla aynı; değerleme farkı yok.`,
    recommendation: 'Dövizli hesap eklenirse Kur Değerlemesi ekranında döviz tutarını girin.',
  } as const;
}
