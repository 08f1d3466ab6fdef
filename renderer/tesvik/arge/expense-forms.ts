// The forms of a year's expenses, grants, periods and indicators.
import type { RecordFormValues } from '#kit/form/record-form-drawer.tsx';
import type { ContractField, ContractForm } from '#kit/form/use-contract-form.tsx';
import { argeIndGiderSinifiKaydet, argeIndHibeEtkisiKaydet } from '#shared/contracts/tesvik/arge/expenses.ts';
import { argeIndDonemKaydet, argeIndGostergeKaydet } from '#shared/contracts/tesvik/arge/periods.ts';
import type { ArgeHarcamaView, ArgeMutabakatView } from '#shared/contracts/tesvik/arge/views.ts';
import {
  ARGE_IND_BASIS_LABELS,
  ARGE_IND_DEDUCTION_LABELS,
  ARGE_IND_EXPENSE_CLASS_LABELS,
  ARGE_IND_GRANT_EFFECT_LABELS,
  ARGE_IND_GRANT_ELIGIBILITY_LABELS,
  ARGE_IND_INDICATOR_UNIT_LABELS,
  ARGE_IND_MERGER_LABELS,
  ARGE_IND_PERIOD_KIND_LABELS,
  type ArgeDeductionKind,
} from '#shared/tesvik/arge/records.ts';
import { KURUM_TURU_ADLARI } from '#shared/vergi/corporation-kinds.ts';
import { choice } from './center-forms.ts';

/**
 * Indexed out of the view's own arrays, so the forms, the table columns and the row actions read
 * the same shape as the query's answer, and a changed view shows up as a type error.
 */
export type ExpenseRow = ArgeHarcamaView['rows'][number];
export type PeriodRow = ArgeHarcamaView['periods'][number];
export type IndicatorRow = ArgeHarcamaView['indicators'][number];
/**
 * Comes from a different view than the three above. A decision is made per entry of `lines`, so a
 * grant row with two lines has two separate decisions.
 */
export type GrantRow = ArgeMutabakatView['rows'][number];

/** What every record of the screen's year belongs to. */
export interface Column {
  companyId: string;
  year: number;
  kind: ArgeDeductionKind;
}

/**
 * Renames the screen's keys to those sent with a period or an indicator: year 2025 and kind 'arge'
 * become `fiscalYear: 2025` and `deductionKind: 'arge'`. Spreading the column itself would send
 * `year` and `kind` instead.
 */
const columnFields = ({ companyId, year, kind }: Column) => ({
  companyId,
  deductionKind: kind,
  fiscalYear: year,
});

/**
 * Serves both the first writing of a class and its later editing: `classRow` is passed as the row,
 * and while it is empty the fields start from the initial values given here. Of the column only
 * the company is used, because the expense id already settles which expense is meant.
 */
export function expenseClassForm({ companyId }: Column, expense: ExpenseRow): ContractForm {
  const { classRow, accountingKind } = expense;
  // Decides two things together. An expense of kind 'varlik' starts at the class 'amortisman' and
  // gets the yearly depreciation field; another kind starts at 'ilk_madde', and that field is left
  // out of the list altogether rather than hidden.
  const isAsset = accountingKind === 'varlik';
  return {
    contract: argeIndGiderSinifiKaydet,
    row: classRow,
    title: 'Harcama sınıfı',
    description:
      'Giderin indirime esas olup olmadığına siz karar verirsiniz. Karar yazılana kadar tutarı tabana girmez.',
    context: `${expense.projectCode} · ${expense.label}`,
    submitLabel: 'Sınıfı kaydet',
    saved: 'Harcama sınıfı kaydedildi.',
    width: 680,
    // Ties the class to its expense. Neither key is among the fields, so the user cannot move a
    // class to another expense.
    fixed: () => ({ companyId, expenseId: expense.expenseId }),
    fields: [
      choice(
        'expenseClass',
        'Harcama sınıfı',
        ARGE_IND_EXPENSE_CLASS_LABELS,
        isAsset ? 'amortisman' : 'ilk_madde',
      ),
      choice('deductionBasis', 'İndirime esas mı?', ARGE_IND_BASIS_LABELS, 'belirsiz'),
      {
        key: 'projectSharePercent',
        label: 'Proje kullanım payı (%)',
        kind: 'share',
        hint: 'Amortisman ve genel giderde zorunludur. Boşsa giderin tamamı projenindir.',
      },
      ...(isAsset
        ? [
            {
              key: 'depreciationMinor',
              label: 'Yılın amortismanı',
              kind: 'money',
              hint: 'Varlığın tabana giren tutarı budur; geçici vergi dönemi aylarının payını alır.',
            } as const,
          ]
        : []),
      { key: 'deductionReason', label: 'İndirim kararının gerekçesi', kind: 'textarea', wide: true },
      choice('grantEligibility', 'Hibe talebine uygun mu?', ARGE_IND_GRANT_ELIGIBILITY_LABELS, 'belirsiz'),
      { key: 'grantReason', label: 'Uygun olmama gerekçesi', kind: 'text' },
      { key: 'capitalized', label: 'Aktifleştirildi', kind: 'check' },
      {
        key: 'capitalizedOn',
        label: 'Aktifleştirme tarihi',
        kind: 'date',
        required: true,
        // The comparison with `true` keeps the date hidden while the box has no value yet, not
        // only when it is cleared.
        visibleWhen: ({ capitalized }) => capitalized === true,
      },
    ],
  };
}

/** The decision of a grant line, as its form reads it; none while there is none. */
const decisionOf = ({
  effectRowId: id,
  effectRowVersion: version,
  effect,
  effectRef,
}: GrantRow['lines'][number]) => (id && version ? { id, version, effect, basisRef: effectRef } : null);

/**
 * Edits the decision of one grant line. `decisionOf` renames the line's effect columns to the
 * `id`, `version` and `basisRef` that the form works with. It gives null unless both id and
 * version are present, and then the effect starts at 'dogrulanmali', the one choice that the
 * description exempts from needing a basis.
 */
export const effectForm = (
  companyId: string,
  row: GrantRow,
  line: GrantRow['lines'][number],
): ContractForm => ({
  contract: argeIndHibeEtkisiKaydet,
  row: decisionOf(line),
  title: 'Hibenin indirim tabanına etkisi',
  description:
    "Hibe ile karşılanan kısmın Ar-Ge indirimi tabanından düşülüp düşülmeyeceği kanun ve karar metninden verilen bir karardır. Karar yazılmadıkça bu giderin tabanı hesaplanmaz. 'Doğrulanmalı' dışındaki kararlarda dayanak zorunludur.",
  context: [row.projectCode, row.label, line.supportLabel].join(' · '),
  submitLabel: 'Kararı kaydet',
  saved: 'Hibe etkisi kararı kaydedildi.',
  // The decision hangs on the allocation, not on the grant row, so two lines of the same row send
  // different ids.
  fixed: () => ({ companyId, allocationId: line.allocationId }),
  fields: [
    {
      ...choice('effect', 'Hibenin tabana etkisi', ARGE_IND_GRANT_EFFECT_LABELS, 'dogrulanmali'),
      wide: true,
    },
    {
      key: 'basisRef',
      label: 'Dayanak (madde, belge sürümü)',
      kind: 'textarea',
      wide: true,
      hint: 'Örn. kararın maddesi, resmî belgenin sürümü ve erişim tarihi.',
    },
  ],
});

/**
 * The names serve twice: as keys of the form's money fields and as keys inside `taxInput`. `shape`
 * gathers the amounts by this list, so a tax field added to the form but not here would never
 * reach `taxInput`.
 */
const TAX_FIELDS = [
  'ticariBilancoKariMinor',
  'kkegMinor',
  'dusulebilirMinor',
  'dusulemezMinor',
  'gecmisZararMinor',
] as const;

/** `range` is the company's fiscal year. */
export function periodForm(
  column: Column,
  range: { from: string; to: string } | undefined,
  row?: PeriodRow,
): ContractForm {
  // The form is flat while the stored row nests its tax figures, so they are lifted to the top
  // level for the fields to find by key. `withTax` is derived from whether the nest exists.
  // Spreading a null `taxInput` adds nothing, so such a row opens with the box clear and its own
  // `profitMinor`. For a new period the result is undefined and the initial values apply.
  const stored = row && { ...row, ...row.taxInput, withTax: row.taxInput !== null };
  // This and `byProfit` are exact opposites, so the form shows either the tax fields or the single
  // profit field, never both. A box without a value counts as profit entered by hand.
  const byTax = ({ withTax }: RecordFormValues) => withTax === true;
  const byProfit = (values: RecordFormValues) => !byTax(values);
  // `more` is spread last, so a caller can add to the defaults or override them.
  const money = (key: string, label: string, more: Partial<ContractField> = {}): ContractField => ({
    key,
    label,
    kind: 'money',
    ...more,
  });
  return {
    contract: argeIndDonemKaydet,
    row: stored,
    title: row ? 'Dönemi düzenle' : 'Dönem ekle',
    description: 'Bilinmeyen tutarı boş bırakın; devreden indirim yoksa 0 yazın.',
    context: `${ARGE_IND_DEDUCTION_LABELS[column.kind]} · ${column.year}`,
    submitLabel: row ? 'Güncelle' : 'Dönemi kaydet',
    saved: row ? 'Dönem güncellendi.' : 'Dönem eklendi.',
    width: 720,
    fixed: () => columnFields(column),
    /** The operation takes the tax input as one field. */
    shape: ({ withTax, kurumTuru, ...values }) => {
      // Picks the five amounts out of the flat values. An amount without a value keeps its key,
      // holding undefined.
      const tax = Object.fromEntries(TAX_FIELDS.map((key) => [key, values[key]]));
      // Hiding a field does not by itself discard what was typed in it, so the unused side is set
      // to null here. If the user types a profit of 1.000,00 and then ticks the box, `profitMinor`
      // goes out as null and `taxInput` carries the corporation kind and the amounts. The null
      // also matters on reopening, because `stored` reads the mode back from it.
      return {
        ...values,
        profitMinor: withTax ? null : values.profitMinor,
        taxInput: withTax ? { kurumTuru, ...tax } : null,
      };
    },
    fields: [
      choice('periodKind', 'Dönem türü', ARGE_IND_PERIOD_KIND_LABELS, 'yillik'),
      {
        key: 'partialReason',
        label: 'Kısmi dönem gerekçesi',
        kind: 'text',
        hint: 'Yıllık dönem hesap yılının tamamı değilse zorunludur.',
      },
      {
        key: 'periodFrom',
        label: 'Başlangıç',
        kind: 'date',
        required: true,
        initial: range?.from,
        absent: 'Dönem başlangıcını seçin.',
        hint: 'Geçici vergide de hesap yılının ilk günüdür.',
      },
      {
        key: 'periodTo',
        label: 'Bitiş',
        kind: 'date',
        required: true,
        initial: range?.to,
        absent: 'Dönem bitişini seçin.',
      },
      {
        key: 'withTax',
        label: 'Kazancı kurumlar vergisi girdisinden hesapla',
        kind: 'check',
        wide: true,
        section: 'Kazanç',
        hint: 'Vergi etkisi yalnız bu girdiyle hesaplanır.',
      },
      money('profitMinor', 'İndirim öncesi kazanç', {
        signed: true,
        visibleWhen: byProfit,
        hint: 'Zararı eksi yazın.',
      }),
      { ...choice('kurumTuru', 'Kurum türü', KURUM_TURU_ADLARI, 'genel'), visibleWhen: byTax },
      money('ticariBilancoKariMinor', 'Ticari bilanço kârı', {
        signed: true,
        required: true,
        visibleWhen: byTax,
        hint: 'Zararı eksi yazın.',
      }),
      money('kkegMinor', 'Kanunen kabul edilmeyen giderler', { visibleWhen: byTax }),
      money('dusulebilirMinor', 'Asgari vergiden de düşülen istisnalar', { visibleWhen: byTax }),
      money('dusulemezMinor', 'Asgari vergiden düşülmeyen istisnalar', { visibleWhen: byTax }),
      money('gecmisZararMinor', 'Geçmiş yıl zararları', {
        visibleWhen: byTax,
        hint: 'Yalnız son beş yıldan kalan (KVK md. 9).',
      }),
      money('carryInManualMinor', 'Önceki dönemden devreden indirim', {
        section: 'Önceki yıldan gelenler',
        hint: 'Yeniden değerlenmemiş tutar. Önceki dönem kesinleştiyse oradan okunur; birleşme, bölünme ya da devirde yazdığınız tutar geçerlidir.',
      }),
      money('priorSpendManualMinor', 'Önceki yılın merkez harcaması', {
        hint: 'Boşsa önceki yılın kesinleşmiş hesabından okunur.',
      }),
      { key: 'newCenter', label: 'Merkez bu dönemde kuruldu', kind: 'check' },
      choice('mergerKind', 'Birleşme, bölünme, devir', ARGE_IND_MERGER_LABELS, 'yok'),
      {
        key: 'specialCaseBasis',
        label: 'Özel durumun dayanağı',
        kind: 'textarea',
        wide: true,
        hint: 'Yeni merkez, birleşme, bölünme ya da devirde önceki yıl harcamasının nasıl belirlendiğini yazın.',
      },
    ],
  };
}

/**
 * The row is passed as it stands, since its keys already match the fields; `periodForm` has to
 * flatten its row first. The computed `result` that the table shows has no field here, so it
 * cannot be edited.
 */
export const indicatorForm = (column: Column, row?: IndicatorRow): ContractForm => ({
  contract: argeIndGostergeKaydet,
  row,
  title: row ? 'Göstergeyi düzenle' : 'Gösterge ekle',
  description:
    "Hangi göstergelerin ilave indirim için geçerli olduğu kodda değildir: resmî karar metnindeki göstergeyi adı ve kaynak notuyla yazın. Boş değer 'girilmedi' demektir, sıfır değildir.",
  context: `${ARGE_IND_DEDUCTION_LABELS[column.kind]} · ${column.year}`,
  submitLabel: row ? 'Güncelle' : 'Göstergeyi kaydet',
  saved: row ? 'Gösterge güncellendi.' : 'Gösterge eklendi.',
  // Year and kind come from the screen even when an existing indicator is edited, so they are
  // changed by choosing another column, not in this form.
  fixed: () => columnFields(column),
  fields: [
    {
      key: 'code',
      label: 'Gösterge kodu',
      kind: 'text',
      required: true,
      absent: 'Gösterge kodunu yazın.',
      hint: 'Büyük harf, rakam ve alt çizgi (ör. GOSTERGE_1).',
    },
    choice('unit', 'Birim', ARGE_IND_INDICATOR_UNIT_LABELS, 'oran'),
    { key: 'label', label: 'Gösterge adı', kind: 'text', required: true, wide: true },
    { key: 'previousValue', label: 'Önceki yıl değeri', kind: 'number' },
    { key: 'currentValue', label: 'Cari yıl değeri', kind: 'number' },
    {
      key: 'sourceNote',
      label: 'Kaynak notu',
      kind: 'textarea',
      wide: true,
      hint: 'Karar maddesi ve tanımın alındığı belge sürümü.',
    },
  ],
});
