/*
 * Grades a company's open official letters by the days left to answer them, and checks the
 * compliance conditions one by one. The letter evaluators come from one factory that is given the
 * kind of letter. Most of the condition evaluators run through conditions, which supplies the
 * stored answers together with their sources or ends with a request for them. An answer marked as
 * unknown gives a not-computable outcome, which is kept apart from an answer that was not given.
 */
import { daysLeftUntil } from '#shared/dates/due-day.ts';
import { LETTER_LABELS, type Letter, YES_NO_TEXT } from '#shared/denetim/audit/answers.ts';
import { D, toMoney, ZERO } from '#shared/money/decimal.ts';
import { fromMinor } from '#shared/money/minor.ts';
import { src } from '#shared/money/source-ref.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import { answerSources } from '../toolkit/answers.ts';
import { given } from '../toolkit/guards.ts';
import {
  type AuditEvalContext,
  type Evaluator,
  type Evaluators,
  flagOutcome,
  graded,
  isOutcome,
  limitOf,
  need,
  notComputable,
  result,
} from '../toolkit/outcomes.ts';
import { tl } from '../toolkit/values.ts';

/**
 * Builds the evaluator for one kind of letter. The limit is read before the letters, so a limit
 * that cannot be read ends the evaluation even when there is no open letter.
 */
const letterScenario =
  (kind: Letter['kind']): Evaluator =>
  (ctx, row) => {
    const limit = limitOf(ctx, row);
    if (isOutcome(limit)) return limit;
    const [name, sources, { today, answers }] = [LETTER_LABELS[kind], answerSources(ctx, 'yazi'), ctx.input];
    // The filter makes a new array, so the sort does not reorder the stored answers. Due dates are
    // compared as text, which puts the earliest first as long as they are written year, month,
    // day.
    const open = (answers.yazilar ?? [])
      .filter((letter) => letter.kind === kind && letter.status === 'acik')
      .sort((a, b) => a.dueOn.localeCompare(b.dueOn));
    const [nearest] = open;
    // No open letter is a low result and not a missing answer. The unit is changed to a count
    // because the zero here stands for letters and not for days.
    if (!nearest) {
      const note = `Kayıtlı açık ${name} yok.`;
      return result(
        { ...row, unit: 'adet' },
        'dusuk',
        { value: ZERO, sources, note },
        { yaziDurum: note },
        'Açık yazı yok',
      );
    }
    const { id, subject, dueOn } = nearest;
    const left = daysLeftUntil(dueOn, today);
    // The day count goes below zero after the due date and is negated for the text: -3 prints as 3
    // days past, while 0 still prints as 0 days left.
    const timing = `son gün ${formatDateTR(dueOn)} ${left < 0 ? `idi (${-left} gün geçti)` : `(${left} gün kaldı)`}`;
    const yaziDurum = `${open.length} açık ${name} var; en yakın ${timing}. Uyarı eşiği son güne ${limit.esik} gün kala.`;
    const days = {
      value: D(left),
      sources: [...sources, src('girdi', id, `${name}: ${subject}`, { date: dueOn })],
    };
    // The second condition is fixed to true, so an open letter is raised however far off its date
    // is. With a limit of 7 days, 5 days left also meets the first condition and 10 does not; an
    // overdue letter meets it because its count is negative.
    return result(
      row,
      graded(limit.value.gte(left), true),
      days,
      { yaziDurum },
      left < 0 ? 'Süre geçti' : `${left} gün kaldı`,
    );
  };

/**
 * Returns either the answers or an outcome, the pair that given expects: on an outcome the wrapped
 * evaluator is not run.
 */
function conditions(ctx: AuditEvalContext) {
  const { uyum } = ctx.input.answers;
  return uyum ? { ...uyum, sources: answerSources(ctx, 'uyum_sartlari') } : need('uyum_sartlari');
}

const unknown = (subject: string) =>
  notComputable(`${subject} “Bilinmiyor” olarak işaretlenmiş.`, 'uyum_sartlari');
const MET = 'Şart sağlanıyor';
const UNMET = 'Şart sağlanmıyor';

/** How the company stands with the administration: its letters, and the compliant taxpayer's conditions. */
export const STANDING_EVALUATORS: Evaluators = {
  KRG_ACIK_YAZI: letterScenario('kurgan_bilgi_isteme'),
  IZ_ACIK_YAZI: letterScenario('izaha_davet'),

  IZ_ONCEKI_RET(ctx, row) {
    const answer = ctx.input.answers.profil?.previousIzahRejected;
    if (!answer) return need('profil');
    // The unknown answer has to be taken out before the comparison below, which would otherwise
    // treat it like a no.
    if (answer === 'bilinmiyor')
      return notComputable('Önceki izah sonucu “Bilinmiyor” olarak işaretlenmiş.', 'profil');
    return flagOutcome(row, answer === 'evet', answerSources(ctx, 'profil'), YES_NO_TEXT[answer], {
      yanit: YES_NO_TEXT[answer],
    });
  },

  UY_BEYAN_SURESI: given(conditions, ({ onTimeFilings, sources }, _ctx, row) => {
    if (onTimeFilings === 'bilinmiyor') return unknown('Beyanname süreleri');
    const late = onTimeFilings === 'hayir';
    return flagOutcome(row, late, sources, late ? UNMET : MET, { yanit: YES_NO_TEXT[onTimeFilings] });
  }),

  UY_TARHIYAT: given(
    conditions,
    ({ finalizedAssessment: durum, assessmentAmountMinor, sources }, ctx, row) => {
      if (durum === 'bilinmiyor') return unknown('Kesinleşmiş tarhiyat durumu');
      // Without an assessment neither the limits nor the amount matter, so this case is settled
      // before they are read and the text gets dashes for them.
      if (durum === 'yok') return flagOutcome(row, false, sources, MET, { durum, tutar: '—', tolerans: '—' });
      const [rate, ceiling] = [limitOf(ctx, row), limitOf(ctx, row, 1)];
      if (isOutcome(rate)) return rate;
      if (isOutcome(ceiling)) return ceiling;
      // Only null means that the amount was not entered; an amount of zero goes on to the
      // comparison.
      if (assessmentAmountMinor === null)
        return notComputable('Kesinleşmiş tarhiyat tutarı girilmemiş.', 'uyum_sartlari');
      // The tolerance is the ceiling times the rate, rounded to money. A rate of 0.10 on a ceiling
      // of 1,000,000 gives 100,000, and an assessment of exactly 100,000 is still within it.
      const [amount, tolerance] = [
        fromMinor(assessmentAmountMinor),
        toMoney(ceiling.value.times(rate.value)),
      ];
      const over = amount.gt(tolerance);
      return flagOutcome(row, over, sources, over ? UNMET : 'Tolerans içinde', {
        durum,
        tutar: tl(amount),
        tolerans: `${tl(tolerance)} (indirim tavanının ${rate.esik} kadarı)`,
      });
    },
  ),

  UY_VADESI_GECMIS: given(conditions, ({ overdueDebtMinor, sources }, ctx, row) => {
    // A debt of zero is an answer and passes; null means that nobody entered the amount.
    if (overdueDebtMinor === null)
      return notComputable('Vadesi geçmiş borç tutarı girilmemiş.', 'uyum_sartlari');
    const limit = limitOf(ctx, row);
    if (isOutcome(limit)) return limit;
    const debt = fromMinor(overdueDebtMinor);
    // The comparison is strict, so a debt equal to the limit does not raise the flag.
    return flagOutcome(row, debt.gt(limit.value), sources, tl(debt), { deger: tl(debt), esik: limit.esik });
  }),

  UY_359: given(conditions, ({ art359: durum, sources }, _ctx, row) =>
    durum === 'bilinmiyor'
      ? unknown('VUK md. 359 tespiti')
      : flagOutcome(row, durum === 'var', sources, `Tespit ${durum}`, { durum }),
  ),
};
