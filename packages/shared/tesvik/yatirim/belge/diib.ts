// How far a permit's export commitment is fulfilled, and how fast the rest has to go.
import { combineRatio } from '../../../money/combine.ts';
import { Decimal, toMoney } from '../../../money/decimal.ts';
import { type Figure, figure, missing } from '../../../money/figure.ts';
import { src } from '../../../money/source-ref.ts';
import { formatMoney } from '../../../text/display.ts';
import { sifirAlti } from '../../../vergi/hesap/arithmetic.ts';
import { classifyDeadline, daysLeftFigure, deadlinePhrase } from '../deadline.ts';
import type { DiibStatus } from '../records.ts';
import type { IncentiveLevel } from './evaluate.ts';

/**
 * Amounts are in the permit's own currency. A commitment of zero means not entered, whereas an
 * actual amount of zero is a real figure.
 */
export interface DiibEvaluationInput {
  id: string;
  certificateNo: string;
  currency: string;
  importCommitment: Decimal;
  exportCommitment: Decimal;
  importActual: Decimal;
  exportActual: Decimal;
  startDate: string | null;
  endDate: string | null;
  status: DiibStatus;
  asOf: string;
}

/**
 * The figures carry their sources and, when unknown, the reason. `level` and `comments` come
 * together from `judge`, so they always describe the same branch.
 */
export interface DiibEvaluation {
  exportRealization: Figure;
  importUsage: Figure;
  remainingExport: Figure;
  daysLeft: Figure;
  requiredDailyExport: Figure;
  level: IncentiveLevel;
  comments: string[];
}

/**
 * Turns the amounts into figures first, then derives the remainder, the ratios and the daily pace
 * from them, and last has `judge` weigh the result. An absent commitment travels along as a
 * missing figure instead of being calculated with as zero.
 */
export function evaluateDiib(input: DiibEvaluationInput): DiibEvaluation {
  const { id, certificateNo, currency, endDate, status, asOf } = input;
  const source = (label: string, amount: Decimal) =>
    src('kayit', id, `DİİB ${certificateNo}: ${label}`, { amount, table: 'diib_certificates' });
  /** Zero says that nobody has entered the commitment. */
  const commitment = (label: string, amount: Decimal) =>
    amount.isZero()
      ? missing(`${label} girilmedi; bilgi bekleniyor.`, [], [label], 'para')
      : figure(amount, [source(label, amount)], { unit: 'para' });
  // Unlike a commitment, zero here stays a known value: nothing exported yet is 0, not missing.
  const actual = (label: string, amount: Decimal) =>
    figure(amount, [source(label, amount)], { unit: 'para' });

  const toExport = commitment('İhracat taahhüdü', input.exportCommitment);
  const exported = actual('Gerçekleşen ihracat', input.exportActual);
  const toImport = commitment('İthalat taahhüdü', input.importCommitment);
  const imported = actual('Gerçekleşen ithalat', input.importActual);
  // The check is for null, since a Decimal object is truthy even at zero. Exporting 1,200 against
  // 1,000 leaves 0, not −200. Without a commitment the missing figure itself is passed on, so its
  // note still says what to enter.
  const remainingExport = toExport.value
    ? figure(
        sifirAlti(toExport.value.minus(input.exportActual)),
        [...toExport.sources, ...exported.sources],
        {
          unit: 'para',
        },
      )
    : toExport;
  const daysLeft = daysLeftFigure(endDate, asOf, 'DİİB');
  const importUsage = combineRatio(imported, toImport, 'yuzde', 'İthalat kullanımı');
  return {
    exportRealization: combineRatio(exported, toExport, 'yuzde', 'İhracat gerçekleşmesi'),
    importUsage,
    remainingExport,
    daysLeft,
    requiredDailyExport: dailyExport(remainingExport, daysLeft),
    ...judge({
      status,
      currency,
      remaining: remainingExport.value,
      days: daysLeft.value,
      importUsage,
      imported: input.importActual,
    }),
  };
}

/**
 * The order of the checks matters: an unknown remainder comes first, then a finished one, and only
 * then the days. A fulfilled commitment thus needs 0 a day even when the end date is absent or
 * past.
 */
function dailyExport(remaining: Figure, daysLeft: Figure): Figure {
  const sources = [...remaining.sources, ...daysLeft.sources];
  if (!remaining.value) return remaining;
  if (remaining.value.isZero()) return figure(0, sources, { unit: 'para' });
  // Passes on the note and the missing fields of the day count, so the reader learns that the date
  // is what's lacking.
  if (!daysLeft.value) return missing(daysLeft.note ?? '', sources, daysLeft.missing, 'para');
  // Only days past the end get here, from −1 down; 0 is the last day and still has a pace.
  if (daysLeft.value.isNegative())
    return {
      ...missing('Süre dolduğu için günlük ihracat hesaplanamaz.', sources, [], 'para'),
      notCalculable: true,
    };
  // On the last day all of it is due.
  const days = Decimal.max(1, daysLeft.value);
  // 600 over 30 days gives 20. With 0 days left the divisor becomes 1, which avoids a division by
  // zero and gives the full 600.
  return figure(toMoney(remaining.value.dividedBy(days)), sources, { unit: 'para' });
}

interface Standing {
  status: DiibStatus;
  currency: string;
  remaining: Decimal | null;
  days: Decimal | null;
  importUsage: Figure;
  imported: Decimal;
}

/**
 * Deals with ended permits first, since deadlines matter only for open ones. For a cancelled
 * permit an unknown remainder counts as unfulfilled: `!remaining?.isZero()` is true for null, so
 * only a known zero remainder, or no imports, avoids the risk level.
 */
function judge({
  status,
  currency,
  remaining,
  days,
  importUsage,
  imported,
}: Standing): Pick<DiibEvaluation, 'level' | 'comments'> {
  // Nobody has exported what these goods were brought in for.
  if (status === 'iptal' && imported.greaterThan(0) && !remaining?.isZero())
    return {
      level: 'risk',
      comments: [
        `Belge iptal edildi; vergisiz ithal edilen ${formatMoney(imported, currency)} girdinin ihraç edilmeyen kısmı için alınmayan vergiler gecikme faiziyle istenebilir.`,
      ],
    };
  // Needs a known remainder above zero, because the comment prints that amount.
  if (status === 'kapatildi' && imported.greaterThan(0) && remaining?.greaterThan(0))
    return {
      level: 'dikkat',
      comments: [
        `Belge, ihracat taahhüdünün ${formatMoney(remaining, currency)} tutarı gerçekleşmeden kapatılmış görünüyor. İhracat yapıldıysa gerçekleşen tutarı güncelleyin; yapılmadıysa ihraç edilmeyen girdinin alınmayan vergileri gecikme faiziyle istenebilir.`,
      ],
    };
  // From here on the permit is open.
  if (status !== 'acik') return { level: 'iyi', comments: [] };
  // Strictly above 1, so using exactly the permitted amount gives no warning; neither does an
  // unknown ratio.
  const overImported = importUsage.value?.greaterThan(1)
    ? ['Gerçekleşen ithalat izin verilen tutarı aşıyor; belge revizyonunu kontrol edin.']
    : [];
  if (!remaining)
    return {
      level: 'dikkat',
      comments: ['İhracat taahhüdünü girin; kalan taahhüt izlenemiyor.', ...overImported],
    };
  // Comes before the deadline is looked at, so a fulfilled permit stays calm on its last day.
  // Excess imports still raise it to `dikkat`.
  if (remaining.isZero())
    return {
      level: overImported.length ? 'dikkat' : 'iyi',
      comments: ['İhracat taahhüdü tamamlanmış görünüyor; kapatma başvurusunu yapın.', ...overImported],
    };
  // Without an end date the permit is treated as approaching its deadline, which leads to
  // `dikkat`. Zero days is a Decimal object and truthy, so the last day is classified normally.
  const deadline = days ? classifyDeadline(days.toNumber()) : 'yaklasiyor';
  // A critical deadline is a risk whatever the imports; excess imports only keep a distant
  // deadline from being `iyi`. In the base case of the tests, 30 days left already gives `risk`.
  return {
    level: deadline === 'kritik' ? 'risk' : deadline === 'uzak' && !overImported.length ? 'iyi' : 'dikkat',
    comments: [
      `Kalan ihracat taahhüdü ${formatMoney(remaining, currency)}${days ? `; DİİB süresi ${deadlinePhrase(days.toNumber())}` : '; bitiş tarihi girilmedi'}.`,
      ...overImported,
    ],
  };
}
