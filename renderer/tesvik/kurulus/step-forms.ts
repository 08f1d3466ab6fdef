// The forms of a process and of its records.
import { labelOptions } from '#kit/form/label-options.ts';
import type { RecordFormValues } from '#kit/form/record-form-drawer.tsx';
import type { ContractField, ContractForm } from '#kit/form/use-contract-form.tsx';
import {
  type KurulusDetayView,
  kurulusAdimKaydet,
  kurulusDevamKaydet,
  kurulusSurecKaydet,
} from '#shared/contracts/tesvik/kurulus/processes.ts';
import {
  KURULUS_DEVAM_ANSWER_LABELS,
  KURULUS_PHASE_LABELS,
  KURULUS_RUNNING_PHASES,
  KURULUS_STEP_STATE_LABELS,
} from '#shared/tesvik/kurulus/vocabulary.ts';

/**
 * Shared by all three forms. A form that needs a hint spreads it into a new object, so the others
 * stay unchanged.
 */
const NOTE: ContractField = { key: 'note', label: 'Not', kind: 'textarea', wide: true };

/**
 * Edits the title and phase of a running process. The options come from KURULUS_RUNNING_PHASES, so
 * a phase outside that list can't be picked here even though KURULUS_PHASE_LABELS may name it.
 */
export const processForm = (row: KurulusDetayView['process']): ContractForm => ({
  contract: kurulusSurecKaydet,
  row,
  title: 'Süreç bilgisini düzelt',
  saved: 'Süreç bilgisi kaydedildi.',
  // The company is taken from the record itself, not from the current scope, and no field asks for
  // it.
  fixed: () => ({ companyId: row.companyId }),
  fields: [
    { key: 'title', label: 'Sürecin adı', kind: 'text', required: true, wide: true },
    {
      key: 'phase',
      label: 'Aşama',
      kind: 'select',
      required: true,
      options: KURULUS_RUNNING_PHASES.map((value) => ({ value, label: KURULUS_PHASE_LABELS[value] })),
    },
    NOTE,
  ],
});

/**
 * Unpacks one entry of the step list: record is the row being edited, while detail and
 * evidenceHint are guidance that only explains the form and its document field.
 */
export const stepForm = ({
  record,
  detail,
  evidenceHint,
}: KurulusDetayView['steps'][number]): ContractForm => ({
  contract: kurulusAdimKaydet,
  row: record,
  title: record.title,
  description: detail,
  saved: 'Adım kaydedildi.',
  fixed: () => ({ companyId: record.companyId }),
  fields: [
    {
      key: 'state',
      label: 'Durum',
      kind: 'select',
      required: true,
      options: labelOptions(KURULUS_STEP_STATE_LABELS),
    },
    { key: 'doneOn', label: 'Yapılma tarihi', kind: 'date' },
    { key: 'evidenceRef', label: 'Dayanak belge', kind: 'text', wide: true, hint: evidenceHint },
    { ...NOTE, hint: 'Adım uygulanmıyorsa nedenini buraya yazın.' },
  ],
});

/**
 * Two things decide which fields appear. carriesAmount settles at build time whether the amount
 * field exists at all; the answer then shows or hides fields while the form is open.
 */
export function devamForm({
  record,
  title,
  question,
  carriesAmount,
}: KurulusDetayView['devam'][number]): ContractForm {
  // With 'devam_belgeli' the authority field shows and the new document field hides.
  const goesOn = ({ answer }: RecordFormValues) => answer === 'devam_belgeli';
  // With 'yeni_basvuru' it is the reverse. With 'sona_erer' both are hidden, and so is the amount.
  const renewed = ({ answer }: RecordFormValues) => answer === 'yeni_basvuru';
  return {
    contract: kurulusDevamKaydet,
    row: record,
    title,
    description: question,
    saved: 'Yanıt kaydedildi.',
    fixed: () => ({ companyId: record.companyId }),
    fields: [
      {
        key: 'answer',
        label: 'Yanıt',
        kind: 'select',
        required: true,
        wide: true,
        options: labelOptions(KURULUS_DEVAM_ANSWER_LABELS),
      },
      {
        key: 'authorityRef',
        label: 'Kurum yazısı, izin ya da belge',
        kind: 'text',
        wide: true,
        visibleWhen: goesOn,
      },
      {
        key: 'newDocRef',
        label: 'Yeni belgenin bilgisi',
        kind: 'text',
        wide: true,
        hint: 'Belge gelene kadar boş kalabilir; soru açık görünür.',
        visibleWhen: renewed,
      },
      ...(carriesAmount
        ? [
            {
              key: 'carriedMinor',
              label: 'Devreden tutar',
              kind: 'money',
              wide: true,
              // Tests for the one answer that carries nothing over, so the amount also shows
              // before an answer is chosen.
              visibleWhen: ({ answer }: RecordFormValues) => answer !== 'sona_erer',
            } as const,
          ]
        : []),
      NOTE,
    ],
  };
}
