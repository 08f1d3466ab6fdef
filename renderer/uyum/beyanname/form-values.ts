/*
 * Holds the form state of a declaration and the conversions around it. A stored record or a read
 * file becomes a form with amounts as text, and the typed text becomes kuruş again before saving.
 * In between, the form is compared with the filed records to warn of a return it would replace.
 * Amounts stay text while the user types, so unfinished input isn't lost.
 */
import type { DeclarationKind } from '#shared/beyanname/kinds.ts';
import { DECLARATION_STATUS_LABELS } from '#shared/beyanname/records/statuses.ts';
import { DECLARATION_TOTAL_FIELDS, type DeclarationTotals } from '#shared/beyanname/records/totals.ts';
import type { Declaration, DeclarationReading } from '#shared/contracts/beyanname/beyanname.ts';
import type { OperationOutput } from '#shared/contracts/registry.ts';
import { formatMoneyMinor } from '#shared/text/display.ts';
import { minorToMoneyText, tryParseMoneyText } from '#shared/text/money-input.ts';

export const STATUS_OPTIONS = (['verildi', 'taslak'] as const).map((value) => ({
  value,
  label: DECLARATION_STATUS_LABELS[value],
}));

export interface DeclarationForm {
  /**
   * Null until the record is stored; the drawer reads it to decide whether kind and period may
   * still be changed.
   */
  id: string | null;
  version: number | null;
  kind: DeclarationKind;
  periodLabel: string;
  /** The fiscal year, when several bear the name of the return. */
  periodId: string | null;
  status: 'taslak' | 'verildi';
  /**
   * Empty text when there is no date.
   */
  filedAt: string;
  /** As typed. */
  totals: Readonly<Record<string, string>>;
  note: string;
  source: 'elle' | 'pdf' | 'xml';
  sourceLabel: string | null;
  /**
   * Hash of the file the form came from, null without one; it tells a second reading of the same
   * file from a new return.
   */
  sha256: string | null;
  /** What the user is to read before he saves. */
  notes: readonly string[];
}

/**
 * The start of a hand entry, and the base that a file's form overrides. Its status is filed, so a
 * form made from a file must set the draft status itself.
 */
export const EMPTY_FORM: DeclarationForm = {
  id: null,
  version: null,
  kind: 'kdv1',
  periodLabel: '',
  periodId: null,
  status: 'verildi',
  filedAt: '',
  totals: {},
  note: '',
  source: 'elle',
  sourceLabel: null,
  sha256: null,
  notes: [],
};

const GUVEN_METNI: Readonly<Record<DeclarationReading['guven'], string>> = {
  yuksek: 'Okuma güveni yüksek; yine de tutarları PDF ile karşılaştırın.',
  orta: 'Okuma güveni orta; tutarları PDF ile karşılaştırıp düzeltin.',
  dusuk: 'Okuma güveni düşük; tutarları PDF’e bakarak elle girin.',
};
const APPROVED_NOTE =
  'Dosyada onay tarihi var: beyanname verilmişse durumunu “Verildi” seçin. Taslak, takvimde ve iş listesinde verilmiş sayılmaz.';
const ESTIMATE_NOTE =
  'Bu tutarlar defterlerden tahmindir. Kaydettiğinizde kayıt gerçek beyanname sayılır; tutarları beyannamedekilerle değiştirin.';

const asTexts = (totals: DeclarationTotals) =>
  Object.fromEntries(Object.entries(totals).map(([key, minor]) => [key, minorToMoneyText(minor)]));

/**
 * Narrows a record to what the form can hold: a status other than draft becomes filed, and a
 * source other than PDF or XML becomes manual entry. An estimate loses its source label and
 * carries the estimate note in place of an outdated one.
 */
export const formOf = ({
  id,
  version,
  kind,
  periodLabel,
  periodId,
  source,
  sha256,
  turetme,
  ...record
}: Declaration): DeclarationForm => ({
  id,
  version,
  kind,
  periodLabel,
  periodId,
  sha256,
  status: record.status === 'taslak' ? 'taslak' : 'verildi',
  filedAt: record.filedAt ?? '',
  totals: asTexts(record.totals),
  note: record.note ?? '',
  source: source === 'pdf' || source === 'xml' ? source : 'elle',
  sourceLabel: turetme ? null : record.sourceLabel,
  notes: turetme ? [ESTIMATE_NOTE] : record.outdated ? [record.outdated] : [],
});

type StandingReturn = Pick<
  Declaration,
  'id' | 'kind' | 'periodId' | 'periodLabel' | 'status' | 'sha256' | 'totals'
>;

/** What a return takes the place of once it is saved; a branch's own one would take away the head office's tax. */
export function replacedNote(
  form: DeclarationForm,
  periodLabel: string | null | undefined,
  records: readonly StandingReturn[],
): string | null {
  const { id, kind, periodId, status, sha256 } = form;
  // Without a chosen fiscal year a record of any year with that label matches. The record being
  // edited is left out, or it would warn about itself.
  const standing = records.find(
    (record) =>
      record.status === 'verildi' &&
      record.id !== id &&
      record.kind === kind &&
      record.periodLabel === periodLabel &&
      (periodId === null || record.periodId === periodId),
  );
  // A draft replaces nothing. The kind "diger" covers several taxes that are told apart by the
  // note, so the same kind and period needn't mean the same return.
  if (!standing || status !== 'verildi' || kind === 'diger') return null;
  const { odenecekMinor } = standing.totals;
  const tax =
    odenecekMinor === undefined ? '' : ` (ödenecek vergi ${formatMoneyMinor(odenecekMinor, 'TRY')})`;
  // Manual entries have no hash, and two nulls must not pass for the same file.
  if (sha256 !== null && standing.sha256 === sha256) {
    // A branch's tax may have been added to what the file tells.
    const typed = typedTotals(form);
    // A field missing on both sides counts as equal, but a blank against a stored zero doesn't. If
    // the typed amounts can't be read, any stored amount makes the two differ.
    const isSame = DECLARATION_TOTAL_FIELDS[kind].every(({ key }) => typed?.[key] === standing.totals[key]);
    return isSame
      ? null
      : `Bu dosyanın beyannamesi başka tutarlarla kayıtlı${tax}. Kaydederseniz formdaki tutarlar onların yerini alır; kayda bir şubenin vergisini eklediyseniz vazgeçin.`;
  }
  // A payment slip asks only for what the correction adds, and the form's other totals are the whole period's.
  const whole = odenecekMinor ? ' Ödenecek vergiye yalnız farkı değil, dönemin tüm vergisini yazın.' : '';
  const ofBranch =
    kind === 'muhtasar'
      ? ' Bir şubenin ayrı beyannamesiyse vazgeçin; kayıtlı beyannameyi değiştirip ikisinin toplamını yazın.'
      : '';
  // Each optional part brings its own leading space, so the text joins up whichever are blank. The
  // demand for the whole tax is dropped when the stored tax is zero or unknown.
  return `Bu dönemin verilmiş bir beyannamesi kayıtlı${tax}. Bu kayıt onun düzeltmesi sayılır ve yerini alır.${whole}${ofBranch}`;
}

type ReadFile = Extract<OperationOutput<'beyanname.ayristir'>, { status: 'ok' }>;

/**
 * A file's form starts as a draft even when the file bears an approval date; the user has to
 * choose the filed status, and a note says so. Whatever the reading lacks falls back to the empty
 * form's kind or to empty text.
 */
export const formOfFile = ({
  okuma,
  format,
  fileName,
  sha256,
  kimlikUyarisi,
}: ReadFile): DeclarationForm => ({
  ...EMPTY_FORM,
  status: 'taslak',
  source: format,
  sourceLabel: fileName,
  sha256,
  kind: okuma.kind ?? EMPTY_FORM.kind,
  periodLabel: okuma.donem ?? '',
  filedAt: okuma.filedAt ?? '',
  totals: asTexts(okuma.totals),
  notes: [
    GUVEN_METNI[okuma.guven],
    ...(okuma.filedAt ? [APPROVED_NOTE] : []),
    ...(kimlikUyarisi ? [kimlikUyarisi] : []),
    ...okuma.uyarilar,
  ],
});

/** The kuruş of the kind's filled fields; none when any can't be read. */
export function typedTotals({ kind, totals }: DeclarationForm): DeclarationTotals | null {
  const amounts: Record<string, number> = {};
  // Walks the fields of the current kind, so texts left from a kind chosen earlier are not saved.
  for (const { key } of DECLARATION_TOTAL_FIELDS[kind]) {
    const read = tryParseMoneyText(totals[key] ?? '', { signed: true });
    if (!read.ok) return null;
    // A blank field gets no key at all, which keeps "unknown" apart from a typed zero. For
    // example, "14.000,00" gives 1400000.
    if (read.minor !== null) amounts[key] = Number(read.minor);
  }
  return amounts;
}
