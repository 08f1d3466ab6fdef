// A sales list's base against the base that was declared for the same months.
import type { MutabakatSonucu } from '../../../contracts/beyanname/mutabakat-sonucu.ts';
import { forEachInSteps, type Steps } from '../../../data/steps.ts';
import { type Figure, figure, missing } from '../../../money/figure.ts';
import { minorToDecimal, sumMinor } from '../../../money/minor.ts';
import { type SourceRef, src } from '../../../money/source-ref.ts';
import { monthsOfPeriod } from '../../../sirket/periods/period-label.ts';
import { formatMonth } from '../../../text/dates.ts';
import { toFigureDto, toSourceRefDto } from '../../../wire/figure-dto.ts';
import type { FaturaSatiri } from '../invoice-list.ts';

/**
 * `ay` has the form yyyy-mm, since it is matched with the first seven characters of an invoice's
 * date. A null `matrahMinor` means unknown, not zero.
 */
export interface DeclaredBase {
  ay: string;
  matrahMinor: number | null;
  kaynak: SourceRef | null;
  tahmini?: boolean;
  kismi?: boolean;
  /** The quarterly return that covers the month, with the base of all its months. */
  ucAylik?: { label: string; matrahMinor: number | null };
}

type Test = MutabakatSonucu['beyan'];

const absent = (note: string) => missing(note, [], [], 'para');

const NOT_FOR_PURCHASES = toFigureDto(absent('Beyan karşılaştırması yalnız satış listeleri için yapılır.'));
/**
 * `declarationTest` sets `uygulanir` to true whatever rows it gets, so the choice of this constant
 * instead is made outside it.
 */
export const NO_DECLARATION_TEST: Test = {
  uygulanir: false,
  kaynak: '',
  aylar: [],
  faturaMatrah: NOT_FOR_PURCHASES,
  beyanMatrah: NOT_FOR_PURCHASES,
  fark: NOT_FOR_PURCHASES,
};

/**
 * A typed base outranks all the months hold, and a typed 0 counts as typed. Otherwise the total
 * exists only if each month has a base of its own or a quarterly return.
 */
function declaredTotal(months: readonly DeclaredBase[], typedMinor: number | null): Figure {
  if (typedMinor !== null)
    return figure(minorToDecimal(typedMinor), [src('girdi', 'beyanMatrah', 'Elle girilen matrah')], {
      unit: 'para',
    });
  const sources = months.flatMap(({ kaynak }) => kaynak ?? []);
  // The months of one quarter repeat the same return, so keying by its label counts it once: three
  // months that each carry 90,000 add 90,000, not 270,000.
  const quarters = new Map(
    months.flatMap(({ ucAylik }) => (ucAylik ? [[ucAylik.label, ucAylik.matrahMinor] as const] : [])),
  );
  const ofQuarters = [...quarters.values()];
  // A quarter's base can't be split, so all its months must be among those compared. With no
  // quarterly return the list is empty and this holds.
  const isWhole = [...quarters.keys()].every((label) =>
    monthsOfPeriod(label).every((month) => months.some((one) => one.ay === month && one.ucAylik)),
  );
  if (!isWhole || ofQuarters.includes(null))
    return missing(
      `${[...quarters.keys()].join(', ')} KDV beyannamesi üç aylık verilmiş, aylara bölünemiyor; matrahı elle girin.`,
      sources,
      [...quarters.keys()],
      'para',
    );
  const lacking = months
    .filter(({ matrahMinor, ucAylik }) => matrahMinor === null && !ucAylik)
    .map(({ ay }) => formatMonth(ay));
  if (lacking.length)
    return missing(
      `${lacking.join(', ')} için KDV matrahı bilinmiyor; beyannameyi kaydedin ya da matrahı elle girin.`,
      sources,
      lacking,
      'para',
    );
  const estimate = {
    status: 'tahmini',
    note: 'En az bir ayın matrahı beyannameden değil, mizandan tahmindir.',
  } as const;
  // A month's null that gets this far belongs to a quarterly return, whose base is in
  // `ofQuarters`.
  const total = minorToDecimal(sumMinor([...ofQuarters, ...months.map(({ matrahMinor }) => matrahMinor)]));
  // One estimated month marks the whole total as an estimate.
  return figure(total, sources, { unit: 'para', ...(months.some(({ tahmini }) => tahmini) && estimate) });
}

/**
 * None where an invoice lacks it. Returns and exempt sales stay out: a VAT return shows them beside its base, not in it.
 * An estimate can't tell the exempt sales apart, so the months that have any are named.
 */
function* basesByMonth(
  rows: readonly FaturaSatiri[],
): Steps<{ bases: Map<string, number | null>; withExempt: Set<string> }> {
  const bases = new Map<string, number | null>();
  const withExempt = new Set<string>();
  yield* forEachInSteps(rows, ({ iade, matrahDisi, tarih, matrahMinor }) => {
    const month = tarih.slice(0, 7);
    // Returns leave before the exempt check, so an exempt return alone doesn't put its month into
    // `withExempt`.
    if (iade) return;
    if (matrahDisi) {
      withExempt.add(month);
      return;
    }
    const before = bases.get(month);
    // Undefined is a month's first invoice and starts from 0, while null sticks: amounts of 100,
    // null and 50 give 100, null and null.
    bases.set(month, before === null || matrahMinor === null ? null : (before ?? 0) + matrahMinor);
  });
  return { bases, withExempt };
}

const MORE_IN_BOOKS =
  'Defterde listelerde olmayan satışlar da var; beyandaki fazlalık bunlardan (perakende fişleri) gelebilir, ayrılamadı.';
const OF_EXEMPT_SALES =
  'Mizandan tahmin edilen matrah ihracatı ve öteki istisna satışlarını da içerir; fark beyanname kaydedilince hesaplanır.';

/**
 * Only the grouping of the rows runs in steps. The typed base changes the total and its
 * difference; the months below keep their own figures.
 */
export function* declarationTest(
  rows: readonly FaturaSatiri[],
  months: readonly DeclaredBase[],
  typedMinor: number | null,
  hasReceipts = false,
): Steps<Test> {
  const { bases, withExempt } = yield* basesByMonth(rows);
  const baseMinor = [...bases.values()].reduce<number | null>(
    (sum, base) => (sum === null || base === null ? null : sum + base),
    0,
  );
  const invoiced =
    baseMinor === null
      ? absent('Listenin bazı satırlarında matrah yok.')
      : figure(minorToDecimal(baseMinor), [], { unit: 'para' });
  const declared = declaredTotal(months, typedMinor);
  // Such a month's estimate covers sales that `bases` leaves out, so neither its own difference
  // nor the total's is given.
  const isWider = ({ ay, tahmini }: DeclaredBase) => Boolean(tahmini) && withExempt.has(ay);
  // The first obstacle decides which note is shown, the invoices' before the declaration's.
  const differenceOf = (): Figure => {
    if (!invoiced.value) return invoiced;
    if (!declared.value) return declared;
    if (typedMinor === null && months.some(isWider)) return absent(OF_EXEMPT_SALES);
    // Receipts can only explain a declared base above the invoiced one: 100 against 80 gives the
    // note, 70 against 80 still gives 10. Spreading `declared` passes its sources and any estimate
    // mark on to the difference.
    return hasReceipts && declared.value.gt(invoiced.value)
      ? absent(MORE_IN_BOOKS)
      : { ...declared, value: invoiced.value.minus(declared.value) };
  };
  return {
    uygulanir: true,
    faturaMatrah: toFigureDto(invoiced),
    beyanMatrah: toFigureDto(declared),
    fark: toFigureDto(differenceOf()),
    kaynak: [...new Set(declared.sources.map(({ label }) => label))].join(', '),
    aylar: months.map((month) => {
      const { ay, matrahMinor, kaynak, tahmini = false, kismi = false } = month;
      // A null in `bases` is an unknown amount and stays null; a month without an entry has no
      // counted invoices and gets 0, so 5,000 declared for it gives -5,000.
      const faturaMatrahMinor = bases.get(ay) ?? (bases.has(ay) ? null : 0);
      const farkMinor =
        faturaMatrahMinor === null || matrahMinor === null || isWider(month)
          ? null
          : faturaMatrahMinor - matrahMinor;
      return {
        ay,
        matrahMinor,
        tahmini,
        kismi,
        faturaMatrahMinor,
        farkMinor,
        kaynak: kaynak && toSourceRefDto(kaynak),
      };
    }),
  };
}
