/*
 * Builds the two forms that edit one machine, both saved through the same contract. Each form
 * shows one half of the record as fields, either the purchase or the event, and hands over the
 * other half through `fixed`. Saving one half therefore sends the stored other half along instead
 * of dropping it. A value added to the contract has to appear in both forms, once as a field and
 * once in `fixed`.
 */
import { labelOptions } from '#kit/form/label-options.ts';
import type { ContractField, ContractForm } from '#kit/form/use-contract-form.tsx';
import { istisnaKdvMakineKaydet, type KdvMachine } from '#shared/contracts/tesvik/istisna/kdv.ts';
import { MACHINE_EVENT_LABELS, MACHINE_KIND_LABELS } from '#shared/tesvik/istisna/kdv/vocabulary.ts';

const IN_LIST = { evet: true, hayir: false } as const;

/**
 * Turns the select's text into the stored boolean: 'evet' gives true and 'hayir' gives false.
 * Anything else, an untouched select included, gives null, which keeps "not looked at" apart from
 * "no".
 */
const inListOf = (text: unknown) => (text === 'evet' || text === 'hayir' ? IN_LIST[text] : null);

/**
 * Asked when a saved machine is corrected and when an event is recorded, but not when a machine is
 * first added.
 */
const REASON: ContractField = { key: 'reason', label: 'Açıklama', kind: 'text', wide: true };

const MACHINE_FIELDS: readonly ContractField[] = [
  { key: 'description', label: 'Makinenin adı', kind: 'text', required: true, wide: true },
  {
    key: 'kind',
    label: 'Türü',
    kind: 'select',
    required: true,
    options: labelOptions(MACHINE_KIND_LABELS),
    initial: 'yeni',
  },
  { key: 'amountMinor', label: 'Bedel (KDV hariç)', kind: 'money' },
  { key: 'purchaseDate', label: 'Alış (teslim) tarihi', kind: 'date', required: true },
  { key: 'invoiceNo', label: 'Fatura no', kind: 'text' },
  {
    key: 'inList',
    label: 'Onaylı listede mi?',
    kind: 'select',
    emptyLabel: 'Bakılmadı',
    options: [
      { value: 'evet', label: 'Evet' },
      { value: 'hayir', label: 'Hayır' },
    ],
  },
];

interface Run {
  id: string;
  title: string;
}

/** Adds a machine to a saved result, or corrects one. */
export const machineForm = (companyId: string, run: Run, machine?: KdvMachine): ContractForm => ({
  contract: istisnaKdvMakineKaydet,
  title: machine ? 'Makineyi düzenle' : 'Makine ekle',
  context: run.title,
  saved: 'Makine kaydedildi.',
  row: machine,
  fields: machine ? [...MACHINE_FIELDS, REASON] : MACHINE_FIELDS,
  // The event has no field in this form, so it is carried over from the saved machine; for a new
  // machine these three are undefined. `inList` passes through here because the select yields
  // text.
  fixed: ({ inList }) => ({
    companyId,
    runId: run.id,
    inList: inListOf(inList),
    eventKind: machine?.eventKind,
    eventDate: machine?.eventDate,
    eventNote: machine?.eventNote,
  }),
});

/** Records what became of a machine; without a kind and a date the event is taken back. */
export const eventForm = (companyId: string, run: Run, machine: KdvMachine): ContractForm => ({
  contract: istisnaKdvMakineKaydet,
  title: 'Makine olayı',
  context: `${machine.description} · ${run.title}`,
  description:
    'İzlenen makinenin satışında, devrinde ya da amaç dışı kullanımında, alımda ödenmeyen KDV alıcıdan aranabilir.',
  saved: 'Makine olayı kaydedildi.',
  row: machine,
  fields: [
    {
      key: 'eventKind',
      label: 'Olay',
      kind: 'select',
      emptyLabel: 'Olay yok',
      options: labelOptions(MACHINE_EVENT_LABELS),
    },
    { key: 'eventDate', label: 'Olay tarihi', kind: 'date' },
    { key: 'eventNote', label: 'Not', kind: 'text', wide: true },
    REASON,
  ],
  // The mirror of `machineForm`: the purchase data is repeated from the saved machine, as only the
  // event is asked here. `inList` is already a boolean or null and needs no conversion.
  fixed: () => ({
    companyId,
    runId: run.id,
    description: machine.description,
    kind: machine.kind,
    amountMinor: machine.amountMinor,
    purchaseDate: machine.purchaseDate,
    invoiceNo: machine.invoiceNo,
    inList: machine.inList,
  }),
});
