/*
 * Walks the user through recording an official letter in four steps: its data, the checklist, the
 * evidence and a read-only draft reply. All steps edit one letter object in state, so moving
 * between them loses nothing and the draft always reflects the latest entries. Changes pass
 * through change, which also keeps the proposed last day in step. Saving is possible from any
 * step; it checks the whole letter first and jumps to the step that holds the problem.
 */
import { useState } from 'react';
import { SelectField, TextField } from '#kit/fields/controlled-fields.tsx';
import { isChanged } from '#kit/form/kept-entries.ts';
import { chosenOf, labelOptions } from '#kit/form/label-options.ts';
import { WideDialog } from '#kit/form/wide-dialog.tsx';
import { ActionButton } from '#kit/page/action-button.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { Textarea } from '#kit/primitives/input.tsx';
import { Stepper } from '#kit/steps/stepper.tsx';
import { WizardFooter } from '#kit/steps/wizard-footer.tsx';
import type { AuditOverview } from '#shared/contracts/denetim/audit-risk.ts';
import { payDayOf } from '#shared/dates/due-day.ts';
import { addDays, isIsoDate } from '#shared/dates/iso-date.ts';
import { LETTER_LABELS, LETTER_STATUS_TEXT, type Letter } from '#shared/denetim/audit/answers.ts';
import { KURGAN_ANSWERS } from '#shared/denetim/audit/kurgan-questions.ts';
import { draftText } from '#shared/denetim/audit/letter-draft.ts';
import { type ListDefinition, QUESTION_LIST, questionRows } from '../girdiler/definitions.ts';
import { RowsEditor } from '../girdiler/rows-editor.tsx';
import { Refusal, type Texts } from '../girdiler/texts.ts';
import { useSaveAnswer } from '../girdiler/use-save-answer.ts';

/**
 * The letter's content joined with the identity of its stored row; the year asked about lives on
 * the row as periodLabel.
 */
export type SavedLetter = Letter & { id: string; version: number; periodLabel: string };

/**
 * Positions matter: the render conditions and the jumps in save use the indexes 0 to 3.
 */
const STEPS = ['Yazı', 'Kontrol listesi', 'Kanıtlar', 'Yanıt taslağı'];
/**
 * The starting state of a new letter and also what it is compared with to tell whether anything
 * was entered.
 */
const BLANK: Letter = {
  kind: 'kurgan_bilgi_isteme',
  subject: '',
  number: null,
  receivedOn: '',
  dueOn: '',
  status: 'acik',
  checklist: {},
  evidence: [],
};
const EVIDENCE: ListDefinition = {
  add: 'Kanıt belgesi ekle',
  columns: [
    { key: 'name', label: 'Belge', kind: 'text' },
    { key: 'note', label: 'Not', kind: 'text' },
  ],
};

/**
 * Returns the first problem in field order, or null. ISO dates sort as text, so a plain comparison
 * is enough; a last day equal to the notification day is accepted.
 */
function problemOfLetter({ subject, receivedOn, dueOn }: Letter, askedYear: string): string | null {
  if (!subject.trim()) return 'Yazının konusunu yazın.';
  if (!receivedOn) return 'Tebliğ tarihini seçin.';
  if (!/^\d{4}$/.test(askedYear)) return 'Yazının sorduğu yılı dört haneli yazın.';
  if (!dueOn) return 'Son günü seçin.';
  return dueOn < receivedOn ? 'Son gün tebliğ tarihinden önce olamaz.' : null;
}

/**
 * An empty list passes, since evidence is optional, but a row with a blank name does not, even if
 * it has a note.
 */
const problemOfEvidence = ({ evidence }: Letter): string | null =>
  evidence.some(({ name }) => !name.trim()) ? 'Her kanıt belgesinin adını yazın.' : null;

/**
 * Turns edited rows back into a record keyed by question code. Rows with neither answer nor note
 * are dropped, and an answer outside KURGAN_ANSWERS becomes undefined while its note is kept.
 */
const checklistOf = (rows: readonly Texts[]): Letter['checklist'] =>
  Object.fromEntries(
    rows.flatMap(({ code = '', answer, note = '' }) =>
      answer || note ? [[code, { answer: chosenOf(KURGAN_ANSWERS, answer) ?? undefined, note }]] : [],
    ),
  );

/**
 * "2025-03-10" gives "2024"; an empty or incomplete date gives an empty text.
 */
const yearBefore = (day: string): string => (isIsoDate(day) ? String(Number(day.slice(0, 4)) - 1) : '');

interface Props {
  overview: AuditOverview;
  saved: SavedLetter | undefined;
  /**
   * Null or 0 means no last day is proposed.
   */
  explanationDays: number | null;
  onClose(): void;
}

export function LetterWizard({
  overview: { companyId, companyName },
  saved,
  explanationDays,
  onClose,
}: Props) {
  const [step, setStep] = useState(0);
  // Read once on mount, so a different saved letter needs a newly mounted wizard.
  const [letter, setLetter] = useState<Letter>(saved ?? BLANK);
  // Null means the year was not typed and follows the notification date. A cleared field is an
  // empty text, not null, so it stays empty and is refused on save instead of being filled in
  // again.
  const [typedYear, setTypedYear] = useState(saved?.periodLabel ?? null);
  // Letters ask about closed years, mostly the last one.
  const askedYear = typedYear ?? yearBefore(letter.receivedOn);
  const { submit, saving, error } = useSaveAnswer(
    'Yazı kaydedildi; son gün takibi Denetim Riski Merkezi’ne yansıdı.',
    onClose,
  );
  // Works for explanation invitations only. With 30 days, a letter received on 2025-03-06 reaches
  // Saturday 2025-04-05, and payDayOf moves that to the next working day. An empty result counts
  // too: a blank last day equals an empty proposal, so change fills it once the kind and date
  // allow one. There the edited fields are spread last, so a typed last day wins.
  const proposed = ({ kind, receivedOn }: Letter) =>
    kind === 'izaha_davet' && explanationDays && isIsoDate(receivedOn)
      ? payDayOf(addDays(receivedOn, explanationDays))
      : '';
  // The last day follows the notification until the user types another.
  const change = (fields: Partial<Letter>) =>
    setLetter({
      ...letter,
      ...(letter.dueOn === proposed(letter) && { dueOn: proposed({ ...letter, ...fields }) }),
      ...fields,
    });
  const save = () =>
    submit(() => {
      // The year is checked along with the letter because its field is on the first step too.
      const ofLetter = problemOfLetter(letter, askedYear);
      const problem = ofLetter ?? problemOfEvidence(letter);
      if (problem) {
        // Shows the step to correct before throwing; the throw keeps the payload from being built.
        setStep(ofLetter ? 0 : 2);
        throw new Refusal(problem);
      }
      // For a new letter id and version are undefined; for a saved one they name the row and the
      // version that was opened.
      return {
        companyId,
        periodLabel: askedYear,
        id: saved?.id,
        version: saved?.version,
        kind: 'yazi',
        payload: letter,
      };
    });
  // The year is compared separately because it is not part of letter. A year merely derived from
  // the date leaves typedYear null and does not count as a change.
  return (
    <WideDialog
      dirty={isChanged(letter, saved ?? BLANK) || typedYear !== (saved?.periodLabel ?? null)}
      open
      onOpenChange={onClose}
      title={saved ? 'Yazıyı düzenle' : 'Yazı geldi'}
      description="Süreyi, kanıtları ve yanıt taslağını tek yerde tutun."
    >
      <Stepper steps={STEPS} current={step} label="Yazı adımları" />
      {step === 0 && (
        <div className="grid grid-cols-2 items-start gap-3">
          <SelectField
            label="Yazının türü"
            value={letter.kind}
            options={labelOptions(LETTER_LABELS)}
            onChange={(kind) => change({ kind: kind === 'izaha_davet' ? kind : 'kurgan_bilgi_isteme' })}
          />
          <SelectField
            label="Durum"
            value={letter.status}
            options={labelOptions(LETTER_STATUS_TEXT)}
            onChange={(status) =>
              change({ status: chosenOf(['yanitlandi', 'kapandi'] as const, status) ?? 'acik' })
            }
          />
          <TextField
            required
            label="Konu"
            maxLength={300}
            value={letter.subject}
            onChange={(subject) => change({ subject })}
          />
          <TextField
            label="Sayı"
            maxLength={100}
            value={letter.number ?? ''}
            onChange={(number) => change({ number })}
          />
          <TextField
            required
            label="Tebliğ tarihi"
            type="date"
            value={letter.receivedOn}
            onChange={(receivedOn) => change({ receivedOn })}
          />
          <TextField
            required
            label="Sorulan yıl"
            maxLength={4}
            value={askedYear}
            onChange={setTypedYear}
            hint="Yazı hangi yılın işlemlerini soruyorsa o yıl; yanıt dosyası bu yılın bulgularını gösterir."
          />
          <TextField
            required
            label="Son gün"
            type="date"
            value={letter.dueOn}
            onChange={(dueOn) => change({ dueOn })}
            hint={
              proposed(letter)
                ? `Tebliğden ${explanationDays} gün sonrası, tatile rastlarsa izleyen iş günü önerildi; yazıdaki süreyle karşılaştırın.`
                : 'Yazıda verilen süreye göre seçin.'
            }
          />
        </div>
      )}
      {step === 1 && (
        <RowsEditor
          caption="Kontrol listesi"
          list={QUESTION_LIST}
          rows={questionRows((code) => letter.checklist[code])}
          onChange={(rows) => change({ checklist: checklistOf(rows) })}
        />
      )}
      {step === 2 && (
        <RowsEditor
          caption="Kanıt belgeleri"
          list={EVIDENCE}
          rows={letter.evidence}
          onChange={(rows) => change({ evidence: rows.map(({ name = '', note = '' }) => ({ name, note })) })}
        />
      )}
      {step === 3 && (
        <Textarea readOnly aria-label="Yanıt taslağı" rows={14} value={draftText(letter, companyName)} />
      )}
      <WizardFooter note={error} noteRole="alert">
        <Button variant="outline" disabled={step === 0} onClick={() => setStep(step - 1)}>
          Geri
        </Button>
        <Button variant="outline" disabled={step === STEPS.length - 1} onClick={() => setStep(step + 1)}>
          İleri
        </Button>
        <ActionButton permission={saved ? 'edit' : 'create'} module="uyum" disabled={saving} onClick={save}>
          {saving ? 'Kaydediliyor…' : 'Kaydet'}
        </ActionButton>
      </WizardFooter>
    </WideDialog>
  );
}
