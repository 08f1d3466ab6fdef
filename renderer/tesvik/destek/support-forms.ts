// The forms of supports and of the shares that they take of a project's records.
import type { RecordFormValues } from '#kit/form/record-form-drawer.tsx';
import type { ContractForm } from '#kit/form/use-contract-form.tsx';
import {
  type DesteklerView,
  destekTahsisKaydet,
  type TahsisKaynagi,
  type TahsislerView,
} from '#shared/contracts/tesvik/destek/allocations.ts';
import type { KatalogView } from '#shared/contracts/tesvik/destek/programs.ts';
import type { DestekProjeKarti } from '#shared/contracts/tesvik/destek/projects.ts';
import { destekDestekKaydet } from '#shared/contracts/tesvik/destek/supports.ts';
import { BENEFIT_KINDS, countsTaxEffect } from '#shared/tesvik/destek/benefit-kinds.ts';
import {
  ALLOCATION_MODE_LABELS,
  AMOUNT_STATE_LABELS,
  type BenefitKind,
  CONTRACT_PHASE_LABELS,
  SUPPORT_DECISION_LABELS,
} from '#shared/tesvik/destek/support-records.ts';
import { formatMoneyMinor } from '#shared/text/display.ts';
import { choice } from '../arge/center-forms.ts';
import { activeOptions, programOptions } from './project-forms.ts';

/**
 * Both row types come from the output of the views, so they change together with the contracts.
 */
export type SupportRow = DesteklerView['supports'][number];
/**
 * A row carries its source and its company, which is what lets the edit form below work without
 * any further lookup.
 */
export type AllocationRow = TahsislerView['allocations'][number];

/**
 * Turns the list of benefit kinds into the code-to-label record that the choice helper is given.
 * Should two entries share a code, the later label wins.
 */
const BENEFIT_LABELS = Object.fromEntries(BENEFIT_KINDS.map(({ code, label }) => [code, label]));

/**
 * Decides both whether the tax effect field is visible and whether its value counts in the check
 * below, so the two can't disagree. The cast is for the compiler only; nothing tests at run time
 * that the value is a known kind.
 */
const hasTaxEffect = ({ benefitKind }: RecordFormValues) =>
  countsTaxEffect(String(benefitKind) as BenefitKind);
/**
 * Zero counts as written, because "0" is a stated amount and not an unknown one. Blank text and
 * values that aren't strings don't count.
 */
const isWritten = (value: unknown) => typeof value === 'string' && value.trim() !== '';

/** Mistakes that concern two fields, in the words of this form. */
function supportMistakes(values: RecordFormValues) {
  const { title, amountState, amountMinor, taxEffectMinor } = values;
  // A tax effect counts only while the benefit kind has one. If the user types it and then
  // switches to a kind without it, the field is hidden and its leftover text must not pass as an
  // amount.
  const hasAmount = isWritten(amountMinor) || (hasTaxEffect(values) && isWritten(taxEffectMinor));
  // A false entry means no mistake. The two amount rules exclude each other: an unknown state with
  // an amount marks the state, and any other state without an amount marks the amount. The title
  // is measured after trimming, so "A " has length 1 and is refused.
  return {
    title: String(title).trim().length < 2 && 'Destek adını yazın.',
    amountState:
      amountState === 'bilinmiyor' &&
      hasAmount &&
      'Tutar girdiyseniz durumu "Ön hesap" ya da "Kesinleşti" seçin.',
    amountMinor:
      amountState !== 'bilinmiyor' && !hasAmount && 'Tutarı girin ya da durumu "Bilinmiyor" yapın.',
  };
}

/**
 * Needs the projects and the catalogue already loaded, because the option lists are computed when
 * the form is built. The reason field is added only when a row is edited, as a new record has no
 * earlier value whose change would need explaining.
 */
export function supportForm(
  company: { id: string; label: string },
  projects: readonly DestekProjeKarti[],
  catalogue: KatalogView,
  row?: SupportRow,
): ContractForm {
  // The row's company comes first, and the project list is filtered by the same id, so a support
  // can't be linked to another company's project.
  const companyId = row?.companyId ?? company.id;
  // An empty select holds an empty string while the record stores null, so null is converted
  // before comparing: an empty choice against null is the same, "p2" against "p1" is not.
  const same = (value: unknown, stored: string | null | undefined) => value === (stored ?? '');
  return {
    contract: destekDestekKaydet,
    row,
    title: row ? 'Desteği düzenle' : 'Yeni destek kaydı',
    description:
      'Her kaydın tek fayda türü vardır. Bilinmeyen tutarı boş bırakın; sıfır sayılmaz ve toplamlara girmez.',
    context: `Şirket: ${row?.companyName ?? company.label}`,
    submitLabel: row ? 'Güncelle' : 'Desteği kaydet',
    saved: row ? 'Destek güncellendi.' : 'Destek eklendi.',
    width: 720,
    // The two rules work separately. Moving the support to another project clears the party, since
    // a party belongs to one project, but keeps version and call. Changing the programme clears
    // version and call but keeps the party. With programme "p1" and call "c1" stored, saving "p2"
    // sends a null call, where keeping "c1" would leave a call of the wrong programme.
    fixed: ({ programId, projectId }) => ({
      companyId,
      // What the form doesn't show stays only while what it belongs to stays.
      partyId: same(projectId, row?.projectId) ? row?.partyId : null,
      ...(same(programId, row?.programId)
        ? { versionId: row?.versionId, callId: row?.callId }
        : { versionId: null, callId: null }),
    }),
    check: supportMistakes,
    fields: [
      { key: 'title', label: 'Destek adı', kind: 'text', required: true, wide: true },
      choice('benefitKind', 'Fayda türü', BENEFIT_LABELS, 'hibe'),
      choice('decision', 'Karar', SUPPORT_DECISION_LABELS, 'basvuru'),
      choice('amountState', 'Tutarın durumu', AMOUNT_STATE_LABELS, 'bilinmiyor'),
      choice('contractPhase', 'Sözleşme aşaması', CONTRACT_PHASE_LABELS, 'yok'),
      { key: 'amountMinor', label: 'Tutar', kind: 'money' },
      {
        key: 'taxEffectMinor',
        label: 'Vergi etkisi',
        kind: 'money',
        visibleWhen: hasTaxEffect,
        hint: 'Ödenmeyen vergi. Toplamlara matrah ya da istisna tutarı değil, bu girer.',
      },
      {
        key: 'projectId',
        label: 'Proje',
        kind: 'select',
        emptyLabel: 'Projeye bağlı değil',
        section: 'Proje, program ve karar',
        options: activeOptions(
          projects.filter((project) => project.companyId === companyId),
          row?.projectId,
          ({ code, title }) => `${code} · ${title}`,
        ),
      },
      {
        key: 'programId',
        label: 'Destek programı',
        kind: 'select',
        emptyLabel: 'Seçilmedi',
        options: programOptions(catalogue, row?.programId),
        hint: 'Çakışma kontrolü programları karşılaştırır.',
      },
      { key: 'decisionDate', label: 'Karar tarihi', kind: 'date' },
      { key: 'decisionRef', label: 'Karar numarası', kind: 'text' },
      { key: 'periodFrom', label: 'Dönem başlangıcı', kind: 'date' },
      { key: 'periodTo', label: 'Dönem bitişi', kind: 'date' },
      ...(row
        ? [
            {
              key: 'reason',
              label: 'Gerekçe',
              kind: 'textarea',
              wide: true,
              hint: 'Fayda türü, karar ya da tutar değişiyorsa zorunludur; denetim izine yazılır.',
            } as const,
          ]
        : []),
    ],
  };
}

/**
 * If either figure is null the line says that the amount hasn't been entered, so an unknown isn't
 * shown as zero. The test is for null only, so a source that is used up still shows a remainder of
 * 0.
 */
const remainderOf = ({ label, totalMinor, remainingMinor }: TahsisKaynagi) =>
  totalMinor === null || remainingMinor === null
    ? `${label} · tutarı girilmemiş`
    : `${label} · ${formatMoneyMinor(totalMinor)}, kalan ${formatMoneyMinor(remainingMinor)}`;

/**
 * The form for a new share and the form for an existing one use this same list, so a share is
 * entered and corrected by the same rules. It is one shared constant and must not be changed in
 * place.
 */
const AMOUNT_FIELDS: ContractForm['fields'] = [
  choice('mode', 'Pay', ALLOCATION_MODE_LABELS, 'tutar'),
  {
    key: 'amountMinor',
    label: 'Tutar',
    kind: 'money',
    required: true,
    // Amount and percentage each test for a different mode, so at most one of them is visible at a
    // time.
    visibleWhen: ({ mode }) => mode === 'tutar',
  },
  {
    key: 'percent',
    label: 'Yüzde',
    kind: 'share',
    required: true,
    // The percentage is taken of the source's whole amount, not of what remains: 12,5 on a source
    // of 1.000 means 125, even if 400 is already allocated.
    visibleWhen: ({ mode }) => mode === 'yuzde',
    hint: 'Kaynağın tutarının yüzdesi, örn. 60 ya da 12,5.',
  },
];

/** A new share of a source; the supports to choose from are the company's. */
export const allocationForm = (
  companyId: string,
  source: TahsisKaynagi,
  supports: readonly SupportRow[],
): ContractForm => ({
  contract: destekTahsisKaydet,
  title: 'Desteğe tahsis et',
  description: 'Bir kaynaktan yapılan tahsislerin toplamı kaynağın tutarını aşamaz.',
  context: remainderOf(source),
  submitLabel: 'Tahsisi kaydet',
  saved: 'Tahsis eklendi.',
  // The source is named by kind and id together, as the id alone doesn't tell which sort of record
  // it belongs to. The user picks only the support and the share; the source is settled by where
  // the form was opened.
  fixed: () => ({ companyId, sourceKind: source.kind, sourceId: source.id }),
  fields: [
    {
      key: 'supportId',
      label: 'Destek',
      kind: 'select',
      required: true,
      wide: true,
      absent: 'Desteği seçin.',
      options: activeOptions(
        supports.filter((support) => support.companyId === companyId),
        null,
        ({ title, programCode }) => (programCode ? `${title} (${programCode})` : title),
      ),
    },
    ...AMOUNT_FIELDS,
  ],
});

/**
 * Only the mode and the amount or percentage can be changed here. The support and the source
 * appear in the context line, not as fields, so a share can't be moved to another support through
 * this form.
 */
export const allocationAmountForm = (row: AllocationRow): ContractForm => ({
  contract: destekTahsisKaydet,
  row,
  title: 'Tahsisi düzenle',
  context: `${row.supportTitle} · ${remainderOf(row.source)}`,
  submitLabel: 'Güncelle',
  saved: 'Tahsis güncellendi.',
  // Saving goes through the same contract as a new share, so all four ids are sent again from the
  // row. That includes the support, which the other form reads from its select.
  fixed: () => ({
    companyId: row.companyId,
    supportId: row.supportId,
    sourceKind: row.sourceKind,
    sourceId: row.sourceId,
  }),
  fields: AMOUNT_FIELDS,
});
