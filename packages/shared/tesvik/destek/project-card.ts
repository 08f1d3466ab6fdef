// What a support project's active records come to, and what to look at.
import { combineDiff, combineSum } from '../../money/combine.ts';
import { type Figure, figure, missing, partial } from '../../money/figure.ts';
import { minorToDecimal } from '../../money/minor.ts';
import { src } from '../../money/source-ref.ts';
import { formatDate } from '../../text/dates.ts';
import { formatMoney } from '../../text/display.ts';
import { PROJECT_PHASE_LABELS, type ProjectPhase } from './projects.ts';

interface RecordSum {
  minor: number;
  count: number;
  /** Of them, those without an amount. */
  unknown: number;
  /** Of them, those that look like another one. */
  repeated?: number;
  /** What they hold of others' spending, or of the project's own a second time. */
  elsewhereMinor?: number;
}

interface ProjectRecords {
  budgetMinor: number | null;
  expenses: RecordSum;
  times: RecordSum;
  /** Of the staff time, what no staff expense bears. */
  unbookedTimes: RecordSum;
  revenues: RecordSum;
}

export interface ProjectFigures {
  expenses: Figure;
  timeCost: Figure;
  revenues: Figure;
  /** Of the budget, after the expenses and the staff time. */
  remaining: Figure;
}

function sumFigure(
  { minor, count, unknown, repeated, elsewhereMinor = 0 }: RecordSum,
  id: string,
  noun: string,
): Figure {
  const amount = minorToDecimal(minor - elsewhereMinor);
  if (!count) return figure(amount, [], { unit: 'para', note: `Projede ${noun} kaydı yok.` });
  const doubt = repeated
    ? `${repeated} ${noun} kaydı başka bir kayıtla aynı günü, belgeyi, tutarı ve açıklamayı taşıyor; iki kez girildiyse birini arşive alın, ayrıysa açıklamalarını ayırın.`
    : undefined;
  const sources = [src('kayit', id, `${count} ${noun} kaydı`, { amount, doubt })];
  const lacking = [`${unknown} ${noun} kaydının tutarı`];
  if (unknown === count)
    return missing(`Hiçbir ${noun} kaydının tutarı girilmemiş; sıfır sayılmadı.`, [], lacking, 'para');
  const note = elsewhereMinor
    ? `Kayıtlardaki ${formatMoney(minorToDecimal(elsewhereMinor))} sayılmadı: ortak giderin yalnız proje payı, varlığın ise amortismanı değil alış tutarı proje harcamasıdır.`
    : undefined;
  return unknown
    ? partial(amount, sources, lacking, 'para')
    : figure(amount, sources, { unit: 'para', note });
}

export function projectFigures({
  budgetMinor,
  expenses,
  times,
  unbookedTimes,
  revenues,
}: ProjectRecords): ProjectFigures {
  const budget =
    budgetMinor === null
      ? missing('Proje bütçesi girilmemiş.', [], ['proje bütçesi'], 'para')
      : figure(minorToDecimal(budgetMinor), [src('girdi', 'budgetMinor', 'Proje bütçesi')], { unit: 'para' });
  const booked = sumFigure(expenses, 'destek_expenses', 'gider');
  const timeCost = (sum: RecordSum) => sumFigure(sum, 'destek_time_entries', 'personel-zaman');
  // The hours of a research centre have no amounts where its wages are expenses of the project.
  const isBooked = times.count > 0 && times.unknown === times.count && unbookedTimes.count === 0;
  const spent = combineSum([booked, timeCost(unbookedTimes)], 'para');
  return {
    expenses: booked,
    timeCost: isBooked
      ? figure(0, [], { unit: 'para', note: 'Ücretler projenin giderlerinde; süre kayıtlarının tutarı yok.' })
      : timeCost(times),
    revenues: sumFigure(revenues, 'destek_revenues', 'gelir'),
    remaining: combineDiff(budget, spent, 'para', 'Kalan bütçe'),
  };
}

interface ProjectState {
  phase: ProjectPhase;
  endDate: string | null;
  /** Whether the project's call, or its programme, takes applications; none without one. */
  open: boolean | null;
}

const UNDER_WAY: readonly ProjectPhase[] = ['kabul_edildi', 'sozlesme', 'yurutuluyor'];

export function projectAttention(
  { phase, endDate, open }: ProjectState,
  { remaining, expenses }: ProjectFigures,
  today: string,
): string[] {
  const texts: string[] = [];
  if (UNDER_WAY.includes(phase) && endDate !== null && endDate < today)
    texts.push(
      `Proje bitişi (${formatDate(endDate)}) geçti, aşama hâlâ "${PROJECT_PHASE_LABELS[phase]}"; aşamayı ya da süreyi güncelleyin.`,
    );
  if (phase === 'taslak' && open === false)
    texts.push(
      'Taslaktaki projenin çağrısı başvuruya açık değil; yeni bir çağrı seçin ya da projeyi iptal edin.',
    );
  if (remaining.value?.isNegative())
    texts.push(
      `Giderler ve personel maliyeti proje bütçesini ${formatMoney(remaining.value.negated())} aştı.`,
    );
  if (expenses.missing?.length) texts.push(`${expenses.missing.join(', ')} girilmemiş.`);
  return texts;
}
