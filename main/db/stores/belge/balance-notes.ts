// What is said beside balances: what the ledgers lack, and where an opening differs from what was left.
import { addDays } from '#shared/dates/iso-date.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import { formatMoneyMinor } from '#shared/text/display.ts';
import type { Db } from '../../connection.ts';
import { companyYears } from '../sirket/fiscal-years.ts';
import type { BookedSince } from './booked-since.ts';
import type { Standing } from './carried-balances.ts';
import { type CurrentLedger, daysOfUpload, missingDays } from './current-ledger.ts';

const MOST_NAMED = 3;

interface Difference {
  codes: readonly string[];
  text: string;
}

export interface OpeningDifference extends Difference {
  /**
   * The day the opening is booked on; the balance it is compared with is that of the day before.
   */
  day: string;
}

/**
 * Four differences give the first three joined by semicolons and then an ellipsis; exactly three
 * give no ellipsis.
 */
export const named = (differences: readonly Difference[]) =>
  `${differences
    .slice(0, MOST_NAMED)
    .map(({ text }) => text)
    .join('; ')}${differences.length > MOST_NAMED ? ' …' : ''}`;

export const differenceNote = (differences: readonly Difference[]) =>
  differences.length
    ? `Açılış bakiyesi önceki yılın muaviniyle uyuşmuyor (${named(differences)}); bakiyeler açılışa göredir. Muhasebe programında hangisinin doğru olduğunu kontrol edin; eski yıl doğruysa açılış fişini yenileyip yeni yılı yeniden yükleyin.`
    : null;

/**
 * The day goes into the text as it is given, so the caller decides how it reads.
 */
export const printedNote = (day: string, differences: readonly Difference[]) =>
  differences.length
    ? `Muavindeki bakiye ${day} mizanıyla uyuşmuyor (${named(differences)}). Hangisi eskiyse yeniden yükleyin; ayı yüklendikten sonra girilen ya da düzeltilen fişler muavinde yoktur.`
    : null;

/**
 * The sign is dropped: the note tells by how much the sums differ, not in which direction.
 */
export const bookedSinceNote = ({ lastDay, missingMinor }: BookedSince) =>
  `${formatDateTR(lastDay)} gününde biten muavine, yüklendikten sonra fiş girilmiş (sonraki muavinin devirleri ${formatMoneyMinor(missingMinor < 0n ? -missingMinor : missingMinor)} farklı). Fiş o günden beri hareketi olmayan bir carininse bakiyesi eskidir; o muavini yeniden yükleyin.`;

/**
 * From and until which day the ledgers are whole, where that isn't all that the balances need. `restated` is the last day on
 * which an opening named everybody's known balance: nobody moved in days that are missing before it.
 */
export function missingNote(
  db: Db,
  companyId: string,
  { held, partiler }: Pick<CurrentLedger, 'held' | 'partiler'>,
  { opened, carriedFrom, restated }: Pick<Standing, 'opened' | 'carriedFrom' | 'restated'>,
  asOf: string,
): string | null {
  const years = companyYears(db, companyId);
  const year = years.fiscalYearAt(asOf);
  const lastYear = years.fiscalYearAt(addDays(year.startDate, -1));
  // Nothing came before a company's first year.
  const isNew = (years.beganOn ?? '') >= year.startDate;
  // An upload counts if it ends within last year or earlier, or if it runs on into this year but
  // lacks nothing from last year's first day. With calendar years and a day in March 2025, one
  // from October 2024 to February 2025 doesn't count.
  const hasLastYear = partiler.some((detail) => {
    const days = daysOfUpload(detail);
    return days && (days.to <= lastYear.endDate || !missingDays(days, { ...days, from: lastYear.startDate }));
  });
  // Whoever adds up last year's movements has its opening only where those ledgers have one, or nothing came before them.
  const firstYear = hasLastYear && held && held.from < year.startDate ? years.fiscalYearAt(held.from) : year;
  // Unlike `isNew`, this looks at the year in which the held ledgers begin. A company that began
  // in May 2024, with ledgers since then, isn't new in March 2025 but was in its first year. An
  // unknown beginning compares as earlier than every day, so neither holds.
  const wasNew = (years.beganOn ?? '') >= firstYear.startDate;
  const openedWithNone = partiler.some(
    ({ batch: { openedOn } }) => openedOn && openedOn >= firstYear.startDate && openedOn <= asOf,
  );
  // Gaps before the last full opening don't matter, since it named every balance.
  const begins = opened ?? year.startDate;
  // The end is set to the asked day so that only a gap at the start counts; `endsEarly` sets the
  // start likewise to find one at the end. Otherwise one gap would be told twice.
  const startsLate =
    !held ||
    (restated < held.from && missingDays({ ...held, to: asOf }, { from: begins, to: asOf }) !== null);
  const endsEarly = held && missingDays({ from: begins, to: held.to }, { from: begins, to: asOf });
  const { before } = held ?? {};
  const mayLackIdle = carriedFrom && !opened && !wasNew && !openedWithNone;
  // At most one note on the start is given, the first that applies, and the one on the end may
  // follow it. If `before` is 31 January and the held days start on 1 March, the first names 1 to
  // 28 February. With nothing to say the joined text is empty and becomes null.
  return (
    [
      startsLate && before && before >= begins
        ? `Muavinlerde ${formatDateTR(addDays(before, 1))} – ${formatDateTR(addDays(held?.from ?? before, -1))} günleri yok; bakiye eksik olabilir.`
        : mayLackIdle
          ? `${formatDateTR(carriedFrom)} devirleri yalnız o ay hareketi olanları gösteriyor olabilir; öteki hesapların bakiyesi eksik olabilir.`
          : startsLate && !(isNew && !opened)
            ? `Muavin dönem başından (${formatDateTR(begins)}) başlamıyor (${held ? `${formatDateTR(held.from)} tarihinden başlıyor` : 'kapsamı bilinmiyor'}); devir bilgisi bilinmiyor, bakiye eksik olabilir.`
            : !opened &&
              !wasNew &&
              !openedWithNone &&
              (hasLastYear
                ? `Muavinlerde açılış bakiyesi yok; ${formatDateTR(held?.from ?? year.startDate)} gününden önceki bakiyeler eksik olabilir.`
                : 'Muavinde açılış bakiyesi yok ve önceki yılın muavini yüklenmemiş; bakiye eksik olabilir.'),
      endsEarly &&
        `Muavin ${formatDateTR(held.to)} tarihine kadar; ${formatDateTR(asOf)} tarihine kadarki hareketleri içermiyor olabilir, bakiye eksik olabilir.`,
    ]
      .filter(Boolean)
      .join(' ') || null
  );
}
