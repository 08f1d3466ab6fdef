// What is done about the risks, and what is answered to the administration.
import { daysLeftUntil } from '#shared/dates/due-day.ts';
import { localDateIso } from '#shared/dates/iso-date.ts';
import { LETTER_LABELS, LETTER_STATUS_TEXT } from '#shared/denetim/audit/answers.ts';
import { KURGAN_ANSWER_LABELS, KURGAN_QUESTIONS } from '#shared/denetim/audit/kurgan-questions.ts';
import { needsAttention } from '#shared/denetim/audit/labels.ts';
import { addresseeOf, draftText, replyText } from '#shared/denetim/audit/letter-draft.ts';
import {
  AUDIT_ACTION_PLAN_REPORT_CODE,
  AUDIT_LETTER_REPORT_CODE,
  AUDIT_REPLY_REPORT_CODE,
} from '#shared/rapor/codes.ts';
import { COMPANY_PARAM } from '#shared/rapor/params.ts';
import { AUDIT_ACTION_STATUS_TEXT } from '#shared/takvim/gorev/audit-actions.ts';
import { formatDate } from '#shared/text/dates.ts';
import type { ReportDefinition } from '../../../rapor/definitions/registry.ts';
import { facts } from '../../../uyum/compliance/run-identity.ts';
import { actionsOf } from '../actions.ts';
import { computeLive } from '../runs.ts';
import { chosenLetter, letterChoices, lettersOf, runOfAskedYear } from './letters.ts';
import { AUDIT_REPORT, companyOf, DISCLAIMER, findingDetail, readerOf, table } from './sections.ts';

/**
 * yazi carries the id of a stored letter: letterChoices offers the ids and chosenLetter looks the
 * given one up.
 */
const LETTER_PARAMS = [COMPANY_PARAM, { key: 'yazi', label: 'Yazı', type: 'metin' }] as const;

/**
 * Spread into the definition and into the built report alike, so that code and title stay the same
 * in both.
 */
const REPLY = { code: AUDIT_REPLY_REPORT_CODE, title: 'Yanıt yazısı' };

/** What goes to the administration: nothing of the program's own findings and notes. */
export const auditReplyReport: ReportDefinition = {
  ...AUDIT_REPORT,
  ...REPLY,
  description: 'Gelen yazıya gönderilecek yanıt. Denetim riski ekranında yazının satırından alınır.',
  formats: ['pdf', 'docx'],
  isLetter: true,
  params: LETTER_PARAMS,
  choices: { yazi: letterChoices },
  // Nothing is calculated here: the text needs only the letter and the company's own details, so
  // no finding can slip into it.
  build(params, ctx) {
    const { id: companyId, name, taxNo, taxOffice, address, city } = companyOf(params, ctx);
    const letter = chosenLetter(params, ctx.db, companyId);
    // A missing tax number or address leaves a falsy entry, which is filtered out when the lines
    // are joined. The tax office is shown only together with the number.
    const sender = [
      name,
      taxNo && `Vergi kimlik no: ${taxNo}${taxOffice ? ` (${taxOffice})` : ''}`,
      [address, city].filter(Boolean).join(', '),
    ];
    // A letter without a number is filed under its subject, and the line that refers to the number
    // is left out.
    return {
      ...REPLY,
      fileLabel: letter.number ?? letter.subject,
      orientation: 'dikey',
      scope: [
        { label: 'Tarih', value: formatDate(localDateIso(ctx.now)) },
        { label: 'Konu', value: letter.subject },
        ...(letter.number ? [{ label: 'İlgi', value: `${letter.number} sayılı yazınız` }] : []),
      ],
      sections: [
        { type: 'paragraph', heading: addresseeOf(letter), text: replyText(letter, name) },
        {
          type: 'paragraph',
          text: [...sender.filter(Boolean), '', 'Yetkili adı, kaşe ve imza:'].join('\n'),
        },
      ],
      disclaimer: '',
    };
  },
};

const LETTER = { code: AUDIT_LETTER_REPORT_CODE, title: 'Yazı yanıt dosyası' };

export const auditLetterReport: ReportDefinition = {
  ...AUDIT_REPORT,
  ...LETTER,
  description:
    'Gelen yazının süresi, kontrol listesi, ilgili bulgular ve yanıt taslağı. Denetim riski ekranında yazının satırından alınır.',
  params: LETTER_PARAMS,
  choices: { yazi: letterChoices },
  // Unlike the reply, this report is for the company's own use of the audit: it calculates the
  // result live to show the findings beside the letter.
  async build(params, ctx) {
    const { id: companyId, name, label } = companyOf(params, ctx);
    const letter = chosenLetter(params, ctx.db, companyId);
    // The findings should be those of the year asked about, not of the latest one. If that year
    // has no completed analysis the id is null, and the row "Bulguların analizi" then adds a note
    // to whatever analysis computeLive names, such as "(2023 yılının analizi yok)" for the label
    // 2023.
    const analysisRunId = runOfAskedYear(ctx.db, companyId, letter.periodLabel);
    const scope = { companyId, analysisRunId, periodId: null };
    const { result, analysisLabel } = await computeLive(readerOf(ctx), scope);
    const ofOtherYear = analysisRunId ? '' : ` (${letter.periodLabel} yılının analizi yok)`;
    // Letters of any kind other than 'izaha_davet' are shown with the findings of the 'kurgan'
    // family.
    const family = letter.kind === 'izaha_davet' ? 'izaha_davet' : 'kurgan';
    const left = daysLeftUntil(letter.dueOn, localDateIso(ctx.now));
    // A last day three days ago gives -3 and reads "(3 gün geçti)". The last day itself gives 0,
    // which is not negative, and reads "(0 gün kaldı)". The text is used only while the letter is
    // open, since a closed one has no time running.
    const timing = left < 0 ? ` (${-left} gün geçti)` : ` (${left} gün kaldı)`;
    // The order and the wording come from the question list, not from the letter. A question
    // without an entry is left out, while an entry that has a note but no answer keeps its row. A
    // code in the letter that is not in the list is not shown.
    const checked = KURGAN_QUESTIONS.flatMap(({ code, text }) => {
      const entry = letter.checklist[code];
      return entry
        ? {
            text: `${code}: ${text}`,
            answer: entry.answer && KURGAN_ANSWER_LABELS[entry.answer],
            note: entry.note,
          }
        : [];
    });
    // The sections run from the letter's facts through the checklist and the findings to the
    // draft. Findings must belong to the chosen family and need attention, so there may be none.
    return {
      ...LETTER,
      fileLabel: letter.number ?? letter.subject,
      scope: [{ label: 'Şirket', value: label }],
      sections: [
        facts('Yazı', [
          ['Tür', LETTER_LABELS[letter.kind]],
          ['Konu', letter.subject],
          ['Sayı', letter.number ?? '—'],
          ['Sorulan yıl', letter.periodLabel],
          ['Bulguların analizi', analysisLabel ? analysisLabel + ofOtherYear : 'Analiz yok'],
          ['Tebliğ tarihi', formatDate(letter.receivedOn)],
          ['Son gün', formatDate(letter.dueOn) + (letter.status === 'acik' ? timing : '')],
          ['Durum', LETTER_STATUS_TEXT[letter.status]],
        ]),
        table(
          'Kontrol listesi',
          [
            ['text', 'Soru', 5],
            ['answer', 'Yanıt', 1.5],
            ['note', 'Kanıt ve not', 4],
          ],
          checked,
        ),
        ...result.findings
          .filter((finding) => finding.family === family && needsAttention(finding))
          .map(findingDetail),
        { type: 'paragraph', heading: 'Yanıt taslağı', text: draftText(letter, name) },
      ],
      disclaimer: DISCLAIMER,
    };
  },
};

/**
 * As with the other two reports, one constant keeps the definition and the built report under the
 * same code and title.
 */
const PLAN = { code: AUDIT_ACTION_PLAN_REPORT_CODE, title: 'Aksiyon planı ve savunma raporu' };

export const actionPlanReport: ReportDefinition = {
  ...AUDIT_REPORT,
  ...PLAN,
  description: 'Denetim bulgularından açılan aksiyonlar ve gelen yazılar.',
  params: [COMPANY_PARAM],
  // No audit is calculated for this one: it shows the stored actions and letters as they stand.
  build(params, ctx) {
    const { id: companyId, label } = companyOf(params, ctx);
    // Closed letters are kept here, whereas the summary of this report tells only of open ones.
    const letters = lettersOf(ctx.db, companyId);
    // In the action rows the spread comes first, so that the readable status replaces the stored
    // code; an overdue action gets "(gecikmiş)" after it. In the letter rows kind and status
    // become labels too, and the pieces of evidence are joined by name into one cell.
    return {
      ...PLAN,
      scope: [{ label: 'Şirket', value: label }],
      sections: [
        table(
          'Aksiyonlar',
          [
            ['title', 'Aksiyon', 4],
            ['note', 'Not', 4],
            ['assigneeName', 'Sorumlu', 2],
            ['dueDate', 'Vade', 1.6, 'tarih'],
            ['status', 'Durum', 2],
          ],
          actionsOf(readerOf(ctx), companyId).map((action) => ({
            ...action,
            status: AUDIT_ACTION_STATUS_TEXT[action.status] + (action.overdue ? ' (gecikmiş)' : ''),
          })),
        ),
        table(
          'Yazılar',
          [
            ['kind', 'Tür', 2.5],
            ['subject', 'Konu', 4],
            ['receivedOn', 'Tebliğ', 1.6, 'tarih'],
            ['dueOn', 'Son gün', 1.6, 'tarih'],
            ['status', 'Durum', 2],
            ['evidence', 'Kanıtlar', 3],
          ],
          letters.map(({ kind, subject, receivedOn, dueOn, status, evidence }) => ({
            kind: LETTER_LABELS[kind],
            subject,
            receivedOn,
            dueOn,
            status: LETTER_STATUS_TEXT[status],
            evidence: evidence.map(({ name }) => name).join('; '),
          })),
        ),
      ],
      disclaimer: DISCLAIMER,
    };
  },
};
