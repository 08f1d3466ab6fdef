// What opens the reports on the administration's letters and on the actions.
import { daysLeftUntil } from '#shared/dates/due-day.ts';
import { localDateIso } from '#shared/dates/iso-date.ts';
import { LETTER_LABELS } from '#shared/denetim/audit/answers.ts';
import { AUDIT_ACTION_PLAN_REPORT_CODE, AUDIT_LETTER_REPORT_CODE } from '#shared/rapor/codes.ts';
import { buildExecutiveSummary } from '#shared/rapor/degerlendirme/build.ts';
import { adimOlustur, hedef, kisalt, maddeOlustur } from '#shared/rapor/degerlendirme/items.ts';
import {
  type AttentionItem,
  type ExecutiveSummary,
  type GuidanceStep,
  MALI_MUSAVIR,
} from '#shared/rapor/degerlendirme/summary.ts';
import { TAX_CRITICAL_DAYS } from '#shared/takvim/vergi/calendar.ts';
import { formatDate } from '#shared/text/dates.ts';
import { capitalized } from '#shared/text/folding.ts';
import type { ProviderInput } from '../../../rapor/assessment/providers.ts';
import { actionsOf } from '../actions.ts';
import { urgentLetterDays } from '../alerts.ts';
import { chosenLetter, type Letter, lettersOf } from './letters.ts';
import { companyOf, readerOf } from './sections.ts';

/**
 * Makes a link to one tab of the audit risk screen. The two constants below are spread into new
 * objects where a responsible person is added, so the shared ones stay unchanged.
 */
const tab = (sekme: string, referans: string) => ({
  hedef: hedef('/uyum/denetim-riski', { parametreler: { sekme }, referans }),
});
const LETTERS = tab('yazi', 'Yazı geldi');
const ACTIONS = tab('aksiyon', 'Aksiyon planı');

/**
 * -3 gives "son günü 3 gün geçti", 0 gives "son gün bugün" and 5 gives "5 gün kaldı". The negative
 * case is tested first because -3 is truthy too.
 */
const leftText = (days: number): string =>
  days < 0 ? `son günü ${-days} gün geçti` : days ? `${days} gün kaldı` : 'son gün bugün';

/** As grave as the audit risk has an open letter, until its last days. */
function letterItems(letters: readonly Letter[], { db, now }: ProviderInput['ctx']): AttentionItem[] {
  const today = localDateIso(now);
  const urgent = urgentLetterDays(db, today);
  // Only open letters count. filter copies the readonly list before sort reorders it, and the
  // earliest last day comes first.
  return letters
    .filter(({ status }) => status === 'acik')
    .sort((a, b) => a.dueOn.localeCompare(b.dueOn))
    .map(({ kind, subject, dueOn }) => {
      const left = daysLeftUntil(dueOn, today);
      // The critical limit is tested before the urgent one. If they were 3 and 10 days, a letter
      // with 2 days left or already overdue would be 'kritik', one with 7 'yuksek' and one with 20
      // 'orta'.
      return maddeOlustur(
        left <= TAX_CRITICAL_DAYS.value ? 'kritik' : left <= urgent ? 'yuksek' : 'orta',
        `${capitalized(LETTER_LABELS[kind])} yanıt bekliyor: ${leftText(left)} (${formatDate(dueOn)}). Konu: ${kisalt(subject)}`,
        { ...LETTERS, sorumlu: MALI_MUSAVIR },
      );
    });
}

/**
 * Takes the finished items, from which closed letters are already gone, so the step appears only
 * while an answer is due. Several letters still give one step.
 */
const answerStep = (letters: readonly AttentionItem[]): GuidanceStep[] =>
  letters.length
    ? [
        adimOlustur(
          'Yanıtı son günden önce, o gün geçtiyse hemen gönderin; sonra yazının durumunu değiştirin.',
          {
            ...LETTERS,
            sorumlu: MALI_MUSAVIR,
          },
        ),
      ]
    : [];

export function yaziYanitOzeti({ params, ctx }: ProviderInput): ExecutiveSummary {
  const { id: companyId, label } = companyOf(params, ctx);
  // chosenLetter throws if the letter is not among the company's. A closed letter passes, but
  // leaves both the findings and the steps empty.
  const letters = letterItems([chosenLetter(params, ctx.db, companyId)], ctx);
  return buildExecutiveSummary({
    kod: AUDIT_LETTER_REPORT_CODE,
    konu: 'Gelen yazı',
    bulgular: letters,
    yol: answerStep(letters),
    dayanak: ['Kayıtlı yazı ve son günü'],
    kapsam: label,
  });
}

export function aksiyonPlaniOzeti({ params, ctx }: ProviderInput): ExecutiveSummary {
  const { id: companyId, label } = companyOf(params, ctx);
  const letters = letterItems(lettersOf(ctx.db, companyId), ctx);
  const actions = actionsOf(readerOf(ctx), companyId);
  // Actions still within their time are not told here; they only keep the summary from counting as
  // empty.
  const overdue = actions.filter((action) => action.overdue);
  // bos looks at what is stored, not at what is found. A company with one closed letter and no
  // overdue action has no findings, yet its summary is not marked empty. Letters stand before
  // overdue actions, in the findings as in the steps.
  return buildExecutiveSummary({
    bos: !actions.length && !lettersOf(ctx.db, companyId).length,
    kod: AUDIT_ACTION_PLAN_REPORT_CODE,
    konu: 'Aksiyonlar ve gelen yazılar',
    bulgular: [
      ...letters,
      ...overdue.map(({ title, dueDate, assigneeName }) =>
        maddeOlustur('yuksek', `Aksiyonun vadesi geçti (${formatDate(dueDate)}): ${kisalt(title)}`, {
          ...ACTIONS,
          ...(assigneeName && { sorumlu: assigneeName }),
        }),
      ),
    ],
    yol: [
      ...answerStep(letters),
      ...(overdue.length
        ? [adimOlustur('Vadesi geçen aksiyonları sonuçlandırın ya da yeni vade verin.', ACTIONS)]
        : []),
    ],
    dayanak: ['Kayıtlı aksiyonlar ve gelen yazılar'],
    kapsam: label,
  });
}
