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
import { listGirisVcInvestments, listGirisVcObligations } from '../../db/stores/tesvik/girisim/records.ts';
import { owesInvestment } from './arising.ts';
import { assessObligations } from './inputs.ts';
import { recordedDuty } from './recorded.ts';
import { loadGirisParams } from './summary.ts';

interface YearRelief {
  companyId: string;
  regime: VcRegime;
  incomeYear: number;
  /** The last day of the fiscal year. */
  yearEnd: string;
}

/** What is left of the relief on a day, by the records of its duty. */
export function afterMissedDuty(db: Db, year: YearRelief, relief: Figure, today: string): Figure {
  const { companyId, regime, incomeYear } = year;
  if (!relief.value?.gt(0)) return relief;
  const set = loadGirisParams(db);
  const active = { companyIds: [companyId], statuses: ['aktif'] } as const;
  const obligations = listGirisVcObligations(db, active);
  const results = assessObligations(obligations, listGirisVcInvestments(db, active), set, today);
  const missed = obligations.flatMap((duty) => {
    const result = results.get(duty.id);
    const isMissed =
      duty.regime === regime && duty.incomeYear === incomeYear && result?.status === 'eksik_yerine_getirildi';
    return isMissed ? { ...duty, ...result } : [];
  });
  const lost = missed.reduce<Decimal>(
    (sum, { correctionBase }) => sum.plus(correctionBase.value ?? ZERO),
    ZERO,
  );
  const left = lost.isZero()
    ? relief
    : {
        ...relief,
        value: relief.value.gt(lost) ? relief.value.minus(lost) : ZERO,
        sources: [
          ...relief.sources,
          ...missed.map(({ id, label, correctionBase }) =>
            src('kayit', id, `${label}: yerine getirilmeyen yatırım yükümlülüğü`, {
              amount: correctionBase.value?.negated(),
              table: 'giris_vc_obligations',
            }),
          ),
        ],
        note:
          relief.note ??
          `${formatTRY(lost)} düşüldü: yatırım yükümlülüğü süresinde yerine getirilmediği için bu kısımdan yararlanılamaz.`,
      };
  const unknown = missed.find(({ correctionBase }) => !correctionBase.value);
  return settledFigure(left, unknown?.correctionBase.note ?? unrecorded());

  /** Nobody can tell whether the money was invested. */
  function unrecorded(): string | null {
    if (regime === 'arge_5746' && !owesInvestment(db, companyId)) return null;
    const label = `${incomeYear} ${GIRIS_VC_REGIME_LABELS[regime]}`;
    const benefit = { ...year, label, amountMinor: decimalToMinor(relief.value ?? ZERO) };
    const duty = arisingDuty(benefit, set, today, recordedDuty(db, companyId, benefit, { set, today }));
    return duty && duty.deadline < today
      ? `${label}: yatırım yükümlülüğünün süresi ${formatDate(duty.deadline)} tarihinde doldu, ama yatırımın yapıldığı kayıtlarda yok; yapılmadıysa tutarın bir kısmından yararlanılamaz. Yükümlülüğü ve yatırımı kaydedin.`
      : null;
  }
}
