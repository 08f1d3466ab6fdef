// A year's deduction or exemption loses a part once its duty to invest was missed: its return has to be corrected.
import { type Decimal, ZERO } from '#shared/money/decimal.ts';
import type { Figure } from '#shared/money/figure.ts';
import { decimalToMinor } from '#shared/money/minor.ts';
import { settledFigure } from '#shared/money/settled.ts';
import { src } from '#shared/money/source-ref.ts';
import { arisingDuty } from '#shared/tesvik/girisim/arising.ts';
import { GIRIS_VC_REGIME_LABELS, type VcRegime } from '#shared/tesvik/girisim/obligation-values.ts';
import { formatDate } from '#shared/text/dates.ts';
import { formatTRY } from '#shared/text/display.ts';
import type { Db } from '../../db/connection.ts';
import { knownUntilWritten } from '../../db/stores/known-until-written.ts';
import { assessedDuties } from './open-duties.ts';
import { isOwedByPartners, owesInvestment, recordedDuty } from './recorded.ts';
import { loadGirisParams } from './summary.ts';

interface YearRelief {
  companyId: string;
  regime: VcRegime;
  incomeYear: number;
}

interface MissedDuty {
  id: string;
  label: string;
  /** The part of the relief that is lost; none while its record doesn't tell. */
  lost: Figure;
  text: string;
}

/** A list of files asks for those of a company with each of its reliefs. */
const assessed = knownUntilWritten<ReturnType<typeof assessedDuties>>();

function dutiesOf(db: Db, companyId: string, today: string): ReturnType<typeof assessedDuties> {
  const known = assessed(db);
  const key = `${companyId} ${today}`;
  const duties = known.get(key) ?? assessedDuties(db, [companyId], today);
  known.set(key, duties);
  return duties;
}

/** A year's recorded duties whose money wasn't invested in time. */
export function missedDuties(
  db: Db,
  { companyId, regime, incomeYear }: YearRelief,
  today: string,
): MissedDuty[] {
  return dutiesOf(db, companyId, today).flatMap(({ duty, result }) => {
    if (duty.regime !== regime || duty.incomeYear !== incomeYear) return [];
    if (result.status !== 'eksik_yerine_getirildi') return [];
    const { id, label } = duty;
    const { correctionBase: lost, deadline } = result;
    const part = lost.value ? `${formatTRY(lost.value)} tutarından` : 'Tutarın bir kısmından';
    return {
      id,
      label,
      lost,
      text: `${label}: yatırım yükümlülüğü ${formatDate(deadline)} tarihine kadar tam yerine getirilmedi. ${part} yararlanılamaz; beyannameyi düzeltin.`,
    };
  });
}

/** What is left of the relief on a day, by the records of its duty. */
export function afterMissedDuty(
  db: Db,
  year: YearRelief & { /** The last day of the fiscal year. */ yearEnd: string },
  relief: Figure,
  today: string,
): Figure {
  const { value } = relief;
  if (!value?.gt(0)) return relief;
  const missed = missedDuties(db, year, today);
  const unrecorded = unrecordedDuty(db, year, value, today);
  if (!missed.length) return settledFigure(relief, unrecorded);
  const lost = missed.reduce<Decimal>((sum, duty) => sum.plus(duty.lost.value ?? ZERO), ZERO);
  const left = {
    ...relief,
    value: value.gt(lost) ? value.minus(lost) : ZERO,
    sources: [
      ...relief.sources,
      ...missed.map(({ id, label }) => src('kayit', id, label, { table: 'giris_vc_obligations' })),
    ],
    note: relief.note ?? missed.map(({ text }) => text).join(' '),
  };
  // A relief that has grown since its duty was recorded loses more than the record says.
  return settledFigure(left, missed.find((duty) => !duty.lost.value)?.text ?? unrecorded);
}

/** Why nobody can tell whether all of the money was invested. */
export function unrecordedDuty(
  db: Db,
  year: YearRelief & { yearEnd: string },
  amount: Decimal,
  today: string,
): string | null {
  const { companyId, regime, incomeYear } = year;
  const set = loadGirisParams(db);
  const label = `${incomeYear} ${GIRIS_VC_REGIME_LABELS[regime]}`;
  const benefit = { ...year, label, amountMinor: decimalToMinor(amount) };
  const arising = arisingDuty(benefit, set, today);
  // Most still have time, and what is recorded of them needn't be read.
  if (!arising || arising.deadline >= today) return null;
  if (regime === 'arge_5746' ? !owesInvestment(db, companyId) : isOwedByPartners(db, companyId)) return null;
  const duty = arisingDuty(benefit, set, today, recordedDuty(db, companyId, benefit, { set, today }));
  return duty
    ? `${label}: yatırım yükümlülüğünün süresi ${formatDate(duty.deadline)} tarihinde doldu, ama yatırımın tamamı kayıtlarda yok; yapılmadıysa tutarın bir kısmından yararlanılamaz. Yükümlülüğü ve yatırımı kaydedin.`
    : null;
}
