// The forms of the office's records. A record takes its company from the parent that is chosen for it.
import { labelOptions } from '#kit/form/label-options.ts';
import type { RecordFormValues } from '#kit/form/record-form-drawer.tsx';
import type { ContractField, ContractForm } from '#kit/form/use-contract-form.tsx';
import type { ArchivableRecord } from '#kit/record/use-record-actions.tsx';
import { seesCompany } from '#shared/contracts/colleague.ts';
import {
  ofisBelgeKaydet,
  ofisBeyanKaydet,
  ofisIsKaydet,
  ofisMukellefKaydet,
  ofisSozlesmeKaydet,
  ofisTahsilatKaydet,
  ofisUcretKaydet,
  ofisYukumlulukKaydet,
} from '#shared/contracts/takvim/ofis-records.ts';
import type {
  BelgeIstemeView,
  DonemIsleriView,
  OfisCommon,
  PortfoyView,
  SozlesmeAlacakView,
} from '#shared/contracts/takvim/ofis-views.ts';
import {
  OFIS_APPROVAL_LABELS,
  OFIS_DOC_CHANNEL_LABELS,
  OFIS_DOC_STATE_LABELS,
  OFIS_FEE_CYCLE_LABELS,
  OFIS_FILING_STATE_LABELS,
  OFIS_WORK_STAGE_LABELS,
} from '#shared/takvim/ofis/vocabulary.ts';

/**
 * Null or undefined means that a record is being added; a record means that it is being edited.
 */
type Row = ArchivableRecord | null | undefined;

/**
 * What a new record can hang on: a client, a company, a contract or a fee, brought to one shape so
 * that `under` can treat them alike.
 */
interface Parent {
  /**
   * The value of the option, which the form stores under the parent's key.
   */
  id: string;
  /**
   * Copied into the saved record; where the parent is itself a company it equals the id.
   */
  companyId: string;
  label: string;
}

const NOTE: ContractField = { key: 'note', label: 'Not', kind: 'textarea', wide: true };
const PERIOD: ContractField = { key: 'periodLabel', label: 'Dönem', kind: 'text', placeholder: '2026-03' };

/**
 * The first key of the label map is preselected, so the order of the entries in the vocabulary
 * decides the default of a new record.
 */
const choice = (key: string, label: string, labels: Readonly<Record<string, string>>): ContractField => ({
  key,
  label,
  kind: 'select',
  required: true,
  options: labelOptions(labels),
  initial: Object.keys(labels)[0],
});

/** Only who sees the client can do its work. */
const person = (
  key: string,
  label: string,
  { users }: OfisCommon,
  companyOf: (values: RecordFormValues) => string | undefined,
): ContractField => ({
  key,
  label,
  kind: 'select',
  emptyLabel: 'Atanmadı',
  options: users.map(({ id, displayName }) => ({ value: id, label: displayName })),
  // Checked against the form's current values, not once when the form is built, because the
  // company follows from the parent that is chosen and can change while the form is open. An id
  // that is no longer among the users does not fit.
  fits: (option, values) => users.some((user) => user.id === option && seesCompany(user, companyOf(values))),
});

/**
 * Brings the view's clients to the shape that `under` expects, with the client's own id and not
 * the company's as the value.
 */
const clientsOf = ({ clients }: Pick<DonemIsleriView, 'clients'>): Parent[] =>
  clients.map(({ id, companyId, companyName }) => ({ id, companyId, label: companyName }));

/** A form whose first field chooses the record's parent, which an edit keeps. */
function under(
  parent: { key: string; label: string; among: readonly Parent[]; chosen?: string | undefined },
  row: Row,
  noun: string,
  { contract, fields }: Pick<ContractForm, 'contract' | 'fields'>,
): ContractForm {
  // A sole parent is preselected when the caller names none; with none or several to choose from
  // the field starts empty. An undefined `chosen` counts as not given, so callers may pass theirs
  // through unchecked.
  const { key, label, among, chosen = among.length === 1 ? among[0]?.id : undefined } = parent;
  const options = among.map(({ id, label: name }) => ({ value: id, label: name }));
  // The parent comes first, then the form's own fields, then the note, so callers must not add a
  // note themselves. With the noun "Sözleşme" the title is "Sözleşme ekle" for a new record and
  // "Sözleşme: düzenle" for an existing one.
  return {
    contract,
    row,
    title: row ? `${noun}: düzenle` : `${noun} ekle`,
    saved: `${noun} kaydedildi.`,
    fields: [
      {
        key,
        label,
        kind: 'select',
        required: true,
        wide: true,
        disabled: Boolean(row),
        initial: chosen,
        options,
      },
      ...fields,
      NOTE,
    ],
    // The company is not a field the user fills in. An existing record keeps its own; a new one
    // takes it from the parent whose id is the chosen value, and has none as long as nothing is
    // chosen.
    fixed: (values) => ({
      companyId: row?.companyId ?? among.find(({ id }) => id === values[key])?.companyId,
    }),
  };
}

/**
 * The key must be clientId, as the work and document forms read the chosen client under that name.
 */
const ofClient = (among: readonly Parent[], chosen?: string) => ({
  key: 'clientId',
  label: 'Mükellef',
  among,
  chosen,
});

/**
 * Here the parent is the company itself. A new record is offered only companies that have no
 * client record yet, whatever that record's status. An edit lists all of them, since its own
 * company already has one and would otherwise be missing from the locked field.
 */
export function clientForm(view: PortfoyView, row: Row, chosen?: string) {
  // An empty choice becomes undefined and not the text "null" or "undefined".
  const companyOf = ({ companyId }: RecordFormValues) => (companyId ? String(companyId) : undefined);
  return under(
    {
      key: 'companyId',
      label: 'Şirket',
      chosen,
      among: view.rows
        .filter(({ client }) => row || !client)
        .map(({ companyId, companyName }) => ({ id: companyId, companyId, label: companyName })),
    },
    row,
    'Mükellef',
    {
      contract: ofisMukellefKaydet,
      fields: [
        person('responsibleUserId', 'Sorumlu', view, companyOf),
        person('reviewerUserId', 'Kontrol eden', view, companyOf),
        { key: 'startedOn', label: 'Hizmet başlangıcı', kind: 'date' },
        { key: 'endedOn', label: 'Hizmet bitişi', kind: 'date' },
        { key: 'contactName', label: 'İlgili kişi', kind: 'text' },
        { key: 'serviceScope', label: 'Hizmet kapsamı', kind: 'text' },
        { key: 'approvalRequired', label: 'İşler müşteri onayı gerektirir', kind: 'check', wide: true },
      ],
    },
  );
}

/**
 * Returning an object or an empty list from flatMap filters and converts in one pass: companies
 * without a client record, or with one that is not active, drop out.
 */
export const obligationForm = ({ rows, taxTypes }: PortfoyView, row: Row, chosen?: string) =>
  under(
    ofClient(
      rows.flatMap(({ client, companyId, companyName }) =>
        client?.status === 'aktif' ? { id: client.id, companyId, label: companyName } : [],
      ),
      chosen,
    ),
    row,
    'Yükümlülük',
    {
      contract: ofisYukumlulukKaydet,
      fields: [
        {
          key: 'taxType',
          label: 'Vergi türü',
          kind: 'combo',
          required: true,
          wide: true,
          options: taxTypes.map((type) => ({ value: type, label: type })),
          hint: 'Takvimdeki bir vergi türünü seçerseniz dönem işleri takvimden oluşturulabilir. Üç ayda bir veriliyorsa “3 aylık KDV”, yeniden her ay veriliyorsa “aylık KDV” gibi yazın.',
        },
      ],
    },
  );

export function workForm(view: DonemIsleriView, row?: DonemIsleriView['items'][number]['work']) {
  // Work that came from the due-date calendar keeps its title, period and due date locked; people,
  // stage and approval stay open to change.
  const disabled = row?.dueSource === 'vade-takvimi';
  const approved = ({ clientApproval }: RecordFormValues) => clientApproval === 'onaylandi';
  // The form holds a client id, while the check of who sees the client needs a company id, hence
  // the lookup.
  const companyOf = ({ clientId }: RecordFormValues) =>
    view.clients.find(({ id }) => id === clientId)?.companyId;
  // The date and basis of the approval are shown only while the approval is set to "onaylandi".
  return under(ofClient(clientsOf(view)), row, 'Dönem işi', {
    contract: ofisIsKaydet,
    fields: [
      { key: 'title', label: 'İş başlığı', kind: 'text', required: true, wide: true, disabled },
      { ...PERIOD, disabled },
      { key: 'dueDate', label: 'Vade', kind: 'date', required: true, disabled },
      person('assigneeUserId', 'Sorumlu', view, companyOf),
      person('reviewerUserId', 'Kontrol eden', view, companyOf),
      choice('stage', 'Aşama', OFIS_WORK_STAGE_LABELS),
      { key: 'checkedOn', label: 'Kontrol tarihi', kind: 'date' },
      choice('clientApproval', 'Müşteri onayı', OFIS_APPROVAL_LABELS),
      { key: 'approvedOn', label: 'Onay tarihi', kind: 'date', visibleWhen: approved },
      { key: 'approvalRef', label: 'Onayın dayanağı', kind: 'text', wide: true, visibleWhen: approved },
    ],
  });
}

/**
 * Built without `under`, because the parent is not chosen: the record belongs to the work of the
 * row it was opened from. A row without a filing opens it as a new record.
 */
export function filingForm({
  work,
  filing,
  declaredOn,
  companyName,
}: DonemIsleriView['items'][number]): ContractForm {
  // Any state but "hazirlandi" counts as sent, so a paid return also asks for the sending date and
  // the official number.
  const sent = ({ state }: RecordFormValues) => state !== 'hazirlandi';
  const paid = ({ state }: RecordFormValues) => state === 'odendi';
  // A return whose tax has a second instalment tells the tax of both.
  const ofTwoParts = /Beyan.*1\. taksit/.test(work.title);
  // When a declaration date is already known, it is handed over with the state "gonderildi". The
  // title affects only the label of the accrual: "KDV Beyanı 1. taksit" matches the pattern,
  // whereas "1. taksit Beyanı" does not, as the order counts.
  return {
    contract: ofisBeyanKaydet,
    row: filing,
    known: declaredOn ? { state: 'gonderildi', sentOn: declaredOn } : undefined,
    title: 'Beyan kaydı',
    context: `${companyName}: ${work.title}`,
    saved: 'Beyan kaydı yazıldı.',
    // Both ids come from the work and do not depend on what is typed.
    fixed: () => ({ companyId: work.companyId, workItemId: work.id }),
    fields: [
      choice('state', 'Durum', OFIS_FILING_STATE_LABELS),
      {
        key: 'accrualMinor',
        label: ofTwoParts ? 'Tahakkuk tutarı (iki taksit birlikte)' : 'Tahakkuk tutarı',
        kind: 'money',
      },
      { key: 'sentOn', label: 'Gönderim tarihi', kind: 'date', required: true, visibleWhen: sent },
      { key: 'officialRef', label: 'Resmî kayıt numarası', kind: 'text', required: true, visibleWhen: sent },
      { key: 'paidOn', label: 'Ödeme tarihi', kind: 'date', required: true, visibleWhen: paid },
      {
        key: 'paidMinor',
        label: 'Ödenen tutar',
        kind: 'money',
        required: true,
        hint: 'Bu vergi için ödenenlerin toplamı, gecikme zammı hariç.',
        visibleWhen: paid,
      },
      {
        key: 'evidenceRef',
        label: 'Ödemenin dayanak belgesi',
        kind: 'text',
        required: true,
        wide: true,
        visibleWhen: paid,
      },
      NOTE,
    ],
  };
}

export function docForm(view: BelgeIstemeView, row?: BelgeIstemeView['lines'][number]['line']) {
  // Everything past the draft counts as requested, so a received document shows the request's date
  // and channel as well as its own date.
  const requested = ({ state }: RecordFormValues) => state !== 'taslak';
  // Makes one select for each client that has work, all under the key workItemId, with at most the
  // chosen client's on show. If client A has two works and B one, there are two fields; choosing B
  // shows the one with a single option. A client without work gets no such field.
  const works = [...Map.groupBy(view.works, ({ clientId }) => clientId)].map(
    ([clientId, own]): ContractField => ({
      key: 'workItemId',
      label: 'Dönem işi',
      kind: 'select',
      wide: true,
      emptyLabel: 'Bir işe bağlı değil',
      options: own.map(({ id, title }) => ({ value: id, label: title })),
      // Compares with the parent field's value, so the offered work follows the chosen client.
      visibleWhen: (values) => values.clientId === clientId,
    }),
  );
  return under(ofClient(clientsOf(view)), row, 'Belge isteği', {
    contract: ofisBelgeKaydet,
    fields: [
      { key: 'title', label: 'Belge adı', kind: 'text', required: true, wide: true },
      { key: 'detail', label: 'Açıklama', kind: 'text', wide: true },
      ...works,
      PERIOD,
      { key: 'neededBy', label: 'En geç', kind: 'date' },
      choice('state', 'Durum', OFIS_DOC_STATE_LABELS),
      { key: 'requestedOn', label: 'İletim tarihi', kind: 'date', visibleWhen: requested },
      {
        key: 'requestedChannel',
        label: 'İletim kanalı',
        kind: 'select',
        emptyLabel: 'Seçilmedi',
        options: labelOptions(OFIS_DOC_CHANNEL_LABELS),
        visibleWhen: requested,
      },
      {
        key: 'receivedOn',
        label: 'Alınma tarihi',
        kind: 'date',
        // Narrower than `requested`: a document that was asked for but has not come shows no date
        // of receipt.
        visibleWhen: ({ state }) => state === 'alindi',
      },
    ],
  });
}

/**
 * The end date and the fee may stay empty, as neither is marked required; the start and the fee
 * cycle are.
 */
export const contractForm = (view: SozlesmeAlacakView, row?: Row) =>
  under(ofClient(clientsOf(view)), row, 'Sözleşme', {
    contract: ofisSozlesmeKaydet,
    fields: [
      { key: 'title', label: 'Sözleşme adı', kind: 'text', required: true, wide: true },
      { key: 'startsOn', label: 'Başlangıç', kind: 'date', required: true },
      { key: 'endsOn', label: 'Bitiş', kind: 'date' },
      { key: 'feeMinor', label: 'Kararlaştırılan ücret', kind: 'money' },
      choice('cycle', 'Ücret dönemi', OFIS_FEE_CYCLE_LABELS),
      { key: 'scopeNote', label: 'Kapsam', kind: 'textarea', wide: true },
    ],
  });

/**
 * The parent is a contract, and the fee takes its company from it. Only active contracts are
 * offered. The contract's title is prefixed with the company's name, since several clients may use
 * the same title.
 */
export const feeForm = ({ contracts }: SozlesmeAlacakView, row?: Row, chosen?: string) =>
  under(
    {
      key: 'contractId',
      label: 'Sözleşme',
      chosen,
      among: contracts.flatMap(({ contract, companyName }) =>
        contract.status === 'aktif' ? { ...contract, label: `${companyName}: ${contract.title}` } : [],
      ),
    },
    row,
    'Ücret tahakkuku',
    {
      contract: ofisUcretKaydet,
      fields: [
        { key: 'label', label: 'Tahakkuk adı', kind: 'text', required: true, wide: true },
        {
          key: 'amountMinor',
          label: 'Tutar',
          kind: 'money',
          required: true,
          hint: 'Tahsil edeceğiniz tutar: KDV dahil, müşterinin keseceği vergi düşülmüş.',
        },
        { key: 'dueOn', label: 'Vade', kind: 'date', required: true },
        PERIOD,
        { key: 'invoiceRef', label: 'Fatura ya da makbuz no', kind: 'text' },
      ],
    },
  );

/**
 * The label is written after the spread on purpose: a fee has a label of its own, which would
 * otherwise replace the one with the company's name. A fee "Mart" of the company "Örnek" is thus
 * offered as "Örnek: Mart". The payment date starts at the view's asOf, not at a clock read here.
 */
export const paymentForm = ({ fees, asOf }: SozlesmeAlacakView, row?: Row, chosen?: string) =>
  under(
    {
      key: 'feeId',
      label: 'Tahakkuk',
      chosen,
      among: fees.flatMap(({ fee, companyName }) =>
        fee.status === 'aktif' ? { ...fee, label: `${companyName}: ${fee.label}` } : [],
      ),
    },
    row,
    'Tahsilat',
    {
      contract: ofisTahsilatKaydet,
      fields: [
        { key: 'amountMinor', label: 'Tutar', kind: 'money', required: true },
        { key: 'paidOn', label: 'Tahsilat tarihi', kind: 'date', required: true, initial: asOf },
        { key: 'methodRef', label: 'Ödeme şekli', kind: 'text', wide: true },
      ],
    },
  );
