// The forms of the programme catalogue: programmes, versions, calls and the rules between programmes.
import type { ContractForm } from '#kit/form/use-contract-form.tsx';
import {
  type DestekCagri,
  type DestekKural,
  type DestekProgram,
  destekCagriKaydet,
  destekKuralKaydet,
  destekProgramKaydet,
  type KatalogView,
} from '#shared/contracts/tesvik/destek/programs.ts';
import { type DestekSurum, destekSurumKaydet } from '#shared/contracts/tesvik/destek/versions.ts';
import {
  CALL_STATUS_LABELS,
  COMPAT_RELATION_LABELS,
  PROGRAM_STATUS_LABELS,
} from '#shared/tesvik/destek/catalogue.ts';
import { VERIFICATION_STATE_LABELS } from '#shared/tesvik/destek/support-records.ts';
import { choice } from '../arge/center-forms.ts';
import { activeOptions, programOptions } from './project-forms.ts';

/**
 * Empty or missing input counts as whole, which lets an optional field stay blank. "12" and " 12 "
 * pass; "1,5" and "-3" don't. Whether a field must be filled in is decided elsewhere.
 */
const isWhole = (typed: unknown) => /^\d*$/.test(String(typed ?? '').trim());

/**
 * Without a row the form adds a programme, with one it edits that programme; the fields are the
 * same in both cases. The code deserves care when edited, because compatibility rules refer to
 * programmes by code and not by id.
 */
export const programForm = (row?: DestekProgram): ContractForm => ({
  contract: destekProgramKaydet,
  row,
  title: row ? 'Programı düzenle' : 'Yeni program',
  description: 'Program statüsü çağrı statüsünden ve eski sözleşme aşamasından ayrıdır.',
  notice: 'Oran, eşik ve tarihler programa değil, dayanak belgesiyle birlikte sürüme yazılır.',
  submitLabel: row ? 'Güncelle' : 'Programı kaydet',
  saved: row ? 'Program güncellendi.' : 'Program eklendi.',
  fields: [
    {
      key: 'code',
      label: 'Program kodu',
      kind: 'text',
      required: true,
      absent: 'Program kodunu yazın.',
      hint: 'Katalogda tek ve kısa; uyumluluk matrisi bu kodu kullanır.',
    },
    { key: 'name', label: 'Program adı', kind: 'text', required: true, absent: 'Program adını yazın.' },
    { key: 'institution', label: 'Kurum', kind: 'text', required: true, absent: 'Kurum adını yazın.' },
    choice('programStatus', 'Program statüsü', PROGRAM_STATUS_LABELS, 'yururlukte'),
    { key: 'description', label: 'Açıklama', kind: 'textarea', wide: true },
  ],
});

/**
 * Ties a form to a programme chosen beforehand: its name is shown as context, and its id goes
 * along without a field. Asking for just three properties keeps the helper independent of the rest
 * of the programme record.
 */
const ofProgram = ({ id, code, name }: Pick<DestekProgram, 'id' | 'code' | 'name'>) => ({
  context: `Program: ${code} · ${name}`,
  // versionForm has no programme field, so this is where a version gets its programId, for a new
  // version as well as for an edited one.
  fixed: () => ({ programId: id }),
});

/**
 * The programme is required even for an edit, since it supplies the context and the programId. The
 * screen therefore finds a version's programme before offering the edit action. ofProgram is
 * spread first, and none of the later properties replaces what it sets.
 */
export const versionForm = (program: DestekProgram, row?: DestekSurum): ContractForm => ({
  ...ofProgram(program),
  contract: destekSurumKaydet,
  row,
  title: row ? 'Sürümü düzenle' : 'Yeni program sürümü',
  description:
    'Oran, eşik ve süreler dayanak belgesinden yazılır. Kaynak bilgisi eksik ya da doğrulanmamış sürüm hiçbir hesaba girmez.',
  submitLabel: row ? 'Güncelle' : 'Sürümü kaydet',
  saved: row ? 'Sürüm güncellendi.' : 'Sürüm eklendi.',
  width: 760,
  // A false result means there is nothing to report. The duration is optional, so blank passes,
  // while "18 ay" or "1,5" brings up the message.
  check: ({ durationMonths }) => ({
    durationMonths: !isWhole(durationMonths) && 'Süre ay cinsinden tam sayı olmalıdır.',
  }),
  fields: [
    {
      key: 'versionLabel',
      label: 'Sürüm etiketi',
      kind: 'text',
      required: true,
      absent: 'Sürüm etiketini yazın.',
      hint: 'Örn. 2026 uygulama esasları.',
    },
    { key: 'institution', label: 'Uygulayan birim', kind: 'text' },
    { key: 'effectiveFrom', label: 'Yürürlük başlangıcı', kind: 'date' },
    { key: 'effectiveTo', label: 'Yürürlük bitişi', kind: 'date' },
    { key: 'lawRef', label: 'Kanun', kind: 'text', section: 'Dayanak' },
    { key: 'articleRef', label: 'Madde', kind: 'text' },
    { key: 'decisionRef', label: 'Karar', kind: 'text' },
    { key: 'communiqueRef', label: 'Tebliğ / uygulama esasları', kind: 'text' },
    { key: 'callNo', label: 'Çağrı numarası', kind: 'text' },
    { key: 'publishedOn', label: 'Yayım tarihi', kind: 'date' },
    { key: 'officialUrl', label: 'Resmî bağlantı', kind: 'text', wide: true },
    { key: 'documentVersion', label: 'Belge sürümü', kind: 'text' },
    {
      key: 'documentHash',
      label: 'Belge özeti (SHA-256)',
      kind: 'text',
      hint: 'İndirdiğiniz belgenin 64 karakterlik özeti.',
    },
    { key: 'checkedOn', label: 'Kontrol tarihi', kind: 'date' },
    { key: 'checkedBy', label: 'Kontrol eden', kind: 'text' },
    {
      ...choice('verification', 'Doğrulama', VERIFICATION_STATE_LABELS, 'dogrulanmali'),
      hint: 'Kaynak bilgilerinin hepsi yazılıp belgeyle karşılaştırıldıysa "Doğrulandı" seçin.',
    },
    { key: 'rateText', label: 'Destek oranı', kind: 'percent', section: 'Oran ve sınırlar' },
    { key: 'thresholdMinor', label: 'Eşik', kind: 'money' },
    { key: 'capMinor', label: 'Üst sınır', kind: 'money' },
    { key: 'durationMonths', label: 'Süre (ay)', kind: 'integer' },
    { key: 'periodText', label: 'Dönem kuralı', kind: 'text' },
    { key: 'roundingRule', label: 'Yuvarlama kuralı', kind: 'text' },
    { key: 'transitionRule', label: 'Geçiş kuralı', kind: 'textarea', wide: true },
    {
      key: 'beneficiaryTypes',
      label: 'Başvuru sahibi türleri',
      kind: 'text',
      section: 'Kapsam',
      hint: 'Virgülle ayırın: KOBİ, Büyük işletme.',
    },
    { key: 'sectorTypes', label: 'Sektörler', kind: 'text', hint: 'Virgülle ayırın.' },
    { key: 'regionTypes', label: 'Bölgeler', kind: 'text', hint: 'Virgülle ayırın.' },
    { key: 'projectTypes', label: 'Proje türleri', kind: 'text', hint: 'Virgülle ayırın.' },
    { key: 'expenseTypes', label: 'Gider sınıfları', kind: 'text', hint: 'Virgülle ayırın.' },
    { key: 'staffTypes', label: 'Personel türleri', kind: 'text', hint: 'Virgülle ayırın.' },
  ],
});

/**
 * A new call asks for its programme; an existing one shows it as context instead. The whole
 * catalogue is needed because the form draws on both programmes and versions. When editing, the
 * version list is narrowed to the call's own programme. For a new call it spans all programmes, as
 * the list is built before one has been picked, and the code at the start of each label tells them
 * apart.
 */
export function callForm(catalogue: KatalogView, row?: DestekCagri): ContractForm {
  // Calls and versions hold a programme's id, while people know it by its code. The map saves a
  // search per label, and an id it doesn't know is shown as "—" in the context and "?" in the
  // version list.
  const codes = new Map(catalogue.programs.map(({ id, code }) => [id, code]));
  return {
    contract: destekCagriKaydet,
    row,
    title: row ? 'Çağrıyı düzenle' : 'Yeni çağrı',
    description: 'Tarihleri resmî duyurudan yazın. Tarihi geçen açık çağrıya yeni başvuru kaydedilmez.',
    submitLabel: row ? 'Güncelle' : 'Çağrıyı kaydet',
    saved: row ? 'Çağrı güncellendi.' : 'Çağrı eklendi.',
    // A call stays with its programme.
    ...(row && { context: `Program: ${codes.get(row.programId) ?? '—'}` }),
    // The counterpart of the programme field below: exactly one of the two supplies programId.
    // With a row the field is left out and the stored id goes along; without one the user's choice
    // must stand, so nothing is fixed.
    fixed: () => (row ? { programId: row.programId } : {}),
    fields: [
      ...(row
        ? []
        : [
            {
              key: 'programId',
              label: 'Program',
              kind: 'select',
              required: true,
              absent: 'Programı seçin.',
              options: programOptions(catalogue, null),
            } as const,
          ]),
      {
        key: 'versionId',
        label: 'Program sürümü',
        kind: 'select',
        emptyLabel: 'Sürüm belirtilmedi',
        options: activeOptions(
          catalogue.versions.filter(({ programId }) => !row || programId === row.programId),
          row?.versionId,
          ({ programId, versionLabel }) => `${codes.get(programId) ?? '?'} · ${versionLabel}`,
        ),
      },
      { key: 'title', label: 'Çağrı adı', kind: 'text', required: true, absent: 'Çağrı adını yazın.' },
      { key: 'callNo', label: 'Çağrı numarası', kind: 'text' },
      choice('callStatus', 'Çağrı statüsü', CALL_STATUS_LABELS, 'yaklasan'),
      { key: 'opensOn', label: 'Açılış', kind: 'date' },
      { key: 'closesOn', label: 'Kapanış', kind: 'date' },
      { key: 'resultExpectedOn', label: 'Sonuçların beklendiği tarih', kind: 'date' },
      { key: 'officialUrl', label: 'Resmî duyuru', kind: 'text', wide: true },
    ],
  };
}

/** Of a cell of the matrix: its rule, or the two programmes that have none yet. */
export interface Pair {
  /**
   * The two sides hold programme codes, not ids, to match the values of the selects in ruleForm,
   * where they serve as initial choices. An id here would match none of the options.
   */
  programACode: string;
  /**
   * Must differ from the first code, or the check in ruleForm refuses the rule.
   */
  programBCode: string;
}

/**
 * Covers three ways in: an existing rule through `row`, an empty matrix cell through `pair`, and a
 * blank form when the second argument is left out, which the default `{}` allows.
 */
export function ruleForm(
  programs: readonly DestekProgram[],
  { row, pair }: { row?: DestekKural | undefined; pair?: Pair } = {},
): ContractForm {
  // Archived programmes are left out, so no new rule can be started for them from this list. The
  // value is the code because that is what a rule stores.
  const options = programs
    .filter(({ status }) => status === 'aktif')
    .map(({ code, name }) => ({ value: code, label: `${code} · ${name}` }));
  // Builds both selects from one pattern, so they can't drift apart. The key is limited to those
  // of Pair, which lets it name the field and also look up its initial value. An existing rule
  // locks the two programmes: an edit changes the relation and its source, not which pair the rule
  // is about.
  const program = (key: keyof Pair, label: string, absent: string) =>
    ({
      key,
      label,
      kind: 'select',
      required: true,
      absent,
      options,
      disabled: row !== undefined,
      initial: pair?.[key],
    }) as const;
  // One contract saves both cases, and the presence of a row changes the wording. A pair from the
  // matrix doesn't count as a row, so a cell without a rule opens as a new one with both
  // programmes filled in.
  return {
    contract: destekKuralKaydet,
    row,
    title: row ? 'Uyumluluk kuralını düzenle' : 'Yeni uyumluluk kuralı',
    description: 'İki programın aynı gider, pay ya da dönem için birlikte kullanılıp kullanılamayacağı.',
    notice:
      "Doğrulanmalı dışında bir ilişki yazmak için dayanak belge ya da madde girilmelidir. Dayanağı olmayan kural doğrulanmış sayılmaz; çakışma kontrolü 'Hesaplanamadı' der.",
    submitLabel: row ? 'Güncelle' : 'Kuralı kaydet',
    saved: row ? 'Kural güncellendi.' : 'Kural eklendi.',
    // The first code is tested before the comparison, so two selects still empty don't count as
    // the same programme; that message is left to `absent`. The second test depends on the
    // relation: "dogrulanmali" may go without a source, while any other relation with a blank
    // source, or one of spaces alone, is refused. Each message sits under the key of the field
    // where the user can put it right.
    check: ({ programACode, programBCode, relation, sourceRef }) => ({
      programBCode: programACode && programACode === programBCode && 'İki program farklı olmalıdır.',
      sourceRef:
        relation !== 'dogrulanmali' &&
        !String(sourceRef).trim() &&
        'Bu ilişkiyi yazmak için dayanak belge ya da madde girin.',
    }),
    fields: [
      program('programACode', 'Birinci program', 'Birinci programı seçin.'),
      program('programBCode', 'İkinci program', 'İkinci programı seçin.'),
      { ...choice('relation', 'İlişki', COMPAT_RELATION_LABELS, 'dogrulanmali'), wide: true },
      { key: 'sourceRef', label: 'Dayanak (belge, madde)', kind: 'textarea', wide: true },
      { key: 'documentVersion', label: 'Belge sürümü', kind: 'text' },
      { key: 'checkedOn', label: 'Kontrol tarihi', kind: 'date' },
    ],
  };
}
