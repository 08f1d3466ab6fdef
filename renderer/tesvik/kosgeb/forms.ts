// The forms of a KOSGEB file, its credits and its support lines.
import type { RecordFormValues } from '#kit/form/record-form-drawer.tsx';
import type { ContractField, ContractForm } from '#kit/form/use-contract-form.tsx';
import {
  type KosKredi,
  type KosSatir,
  kosDestekSatiriKaydet,
  kosDosyaKaydet,
  kosKrediKaydet,
} from '#shared/contracts/tesvik/kosgeb/records.ts';
import type { KosDetay, KosKart } from '#shared/contracts/tesvik/kosgeb/views.ts';
import { SUPPORT_KIND_LABELS } from '#shared/tesvik/destek/catalogue.ts';
import {
  KOS_BANK_LABELS,
  KOS_EXCEPTION_LABELS,
  KOS_FACT_LABELS,
  KOS_STAGE_LABELS,
  KOS_SUBPROGRAM_LABELS,
  KOS_SUPPORT_STATE_LABELS,
} from '#shared/tesvik/kosgeb/codes.ts';
import { extraFactsOf } from '#shared/tesvik/kosgeb/facts.ts';
import { KOS_TRAINING_LABELS } from '#shared/tesvik/kosgeb/training-levels.ts';
import { ENTERPRISE_SCALE_LABELS } from '#shared/tesvik/veri/assessment-choices.ts';
import {
  choice,
  date,
  money,
  optionalChoice,
  type ProgramCards,
  programFields,
  text,
  versionFor,
} from '../dosya/form-fields.ts';

/**
 * The keys are the values the select holds, and shape compares with 'evet', so both must change
 * together. The third state, unknown, is the select's empty choice.
 */
const ANSWERS = { evet: 'Evet', hayir: 'Hayır' };
/**
 * Both shape and fileForm walk these pairs of key and label, so a fact added to the label table
 * gets its question and its conversion at once. EXCEPTIONS works the same way for the check boxes.
 */
const FACTS = Object.entries(KOS_FACT_LABELS);
const EXCEPTIONS = Object.entries(KOS_EXCEPTION_LABELS);

/**
 * Names just the fields that fileForm and its helpers need for an existing file. The remaining
 * values, such as the title or the stage, still reach the form at run time because the whole row
 * is spread into it.
 */
type EditedFile = Pick<
  KosKart,
  | 'id'
  | 'version'
  | 'companyId'
  | 'programId'
  | 'programCode'
  | 'programName'
  | 'versionId'
  | 'callId'
  | 'callTitle'
  | 'extraFacts'
>;

/**
 * Turns the flat form values into what the contract takes. The converted facts are spread after
 * the payload, so they replace the raw 'evet' and 'hayir' strings. Ticked exceptions are collected
 * under extraFacts, and unticked ones are left out instead of being stored as false: ticking
 * dijitalSirket alone gives { dijitalSirket: true }.
 */
function shape(payload: Readonly<Record<string, unknown>>) {
  // An unanswered fact is undefined here and becomes null, which keeps "not known" apart from
  // "no". 'evet' gives true and any other value gives false.
  const fact = (key: string) => (payload[key] === undefined ? null : payload[key] === 'evet');
  return {
    ...payload,
    ...Object.fromEntries(FACTS.map(([key]) => [key, fact(key)])),
    extraFacts: Object.fromEntries(
      EXCEPTIONS.flatMap(([key]) => (payload[key] === true ? [[key, true]] : [])),
    ),
  };
}

/**
 * Only the first field carries the section name, so whichever field is put first in a group takes
 * it over. An empty group yields no fields and therefore no section.
 */
const inSection = (section: string, [first, ...rest]: ContractField[]): ContractField[] =>
  first ? [{ ...first, section }, ...rest] : [];

/**
 * Builds the form for a new file, or for an existing one when a row is given. The row's extraFacts
 * are spread to the top level because each exception is a check box of its own and finds its value
 * by key; shape folds them back when the form is read. The row also goes to programFields, which
 * keeps an archived programme in the list of choices.
 */
export const fileForm = (
  cards: ProgramCards,
  companyId: string | undefined,
  row?: EditedFile,
): ContractForm => ({
  contract: kosDosyaKaydet,
  row: row && { ...row, ...row.extraFacts },
  // Unpacks the extraFacts of a record into one entry per exception, so they line up with the keys
  // of the check boxes instead of appearing as a single packed value.
  changed: ({ extraFacts }) => {
    // The packed facts are read only when they are a string; anything else is handed on as null.
    const held: Readonly<Record<string, unknown>> = extraFactsOf(
      typeof extraFacts === 'string' ? extraFacts : null,
    );
    // Walking EXCEPTIONS rather than the held keys gives each exception an entry, undefined where
    // the record has none, and drops keys the form does not know.
    return Object.fromEntries(EXCEPTIONS.map(([key]) => [key, held[key]]));
  },
  title: row ? 'KOSGEB dosyasını düzenle' : 'Yeni KOSGEB dosyası',
  description:
    'Beyanlar programın ölçütleriyle karşılaştırılır. Bilmediğinizi boş bırakın: boş, hayır demek değildir.',
  submitLabel: 'Dosyayı kaydet',
  saved: 'KOSGEB dosyası kaydedildi.',
  width: 760,
  // Worked out from the current values, since the programme version depends on both the chosen
  // programme and the application date. An existing file keeps its own company even if the scope
  // has moved to another one.
  fixed: ({ programId, appliedOn }: RecordFormValues) => ({
    companyId: row?.companyId ?? companyId,
    versionId: versionFor(programId, cards, row, appliedOn),
  }),
  shape,
  fields: [
    { ...text('title', 'Dosya adı'), required: true, wide: true, absent: 'Dosya adını yazın.' },
    ...programFields(cards, row),
    { ...choice('subprogram', 'Alt program', KOS_SUBPROGRAM_LABELS), absent: 'Alt programı seçin.' },
    choice('stage', 'Aşama', KOS_STAGE_LABELS, 'basvuru'),
    ...inSection('Başvuru ve karar', [
      date('appliedOn', 'Başvuru tarihi'),
      date('decisionOn', 'Kurul kararının tarihi'),
      text('decisionRef', 'Kurul kararının numarası'),
      date('endsOn', 'Destek ya da taahhüt süresinin sonu'),
    ]),
    ...inSection('İşletme', [
      date('foundedOn', 'Kuruluş tarihi'),
      optionalChoice('kobiClass', 'KOBİ sınıfı', ENTERPRISE_SCALE_LABELS, 'Girilmedi'),
      { ...text('naceCode', 'NACE kodu'), hint: 'Boşsa şirket kartındaki kod geçerlidir.' },
      { key: 'naceVerified', label: 'NACE kodu belgeyle doğrulandı', kind: 'check' },
      {
        key: 'partnershipPercent',
        label: 'Ortaklık payı (%)',
        kind: 'share',
        hint: 'Örn. 30 ya da 12,5.',
        unreadable: 'Ortaklık payı 0-100 arasında olmalıdır.',
      },
      optionalChoice('trainingLevel', 'Girişimcinin eğitim düzeyi', KOS_TRAINING_LABELS, 'Girilmedi'),
      { key: 'jurorScore', label: 'Jüri puanı', kind: 'integer', hint: '0 ile 100 arasında.' },
    ]),
    ...inSection(
      'Beyanlar',
      FACTS.map(([key, label]) => optionalChoice(key, label, ANSWERS, 'Bilinmiyor')),
    ),
    ...inSection(
      'Muafiyetler',
      EXCEPTIONS.map(([key, label]) => ({ key, label, kind: 'check' })),
    ),
  ],
});

/**
 * The part that creditForm and supportLineForm share. Company and file ids come from the opened
 * file and not from a field, so a credit or a line cannot be typed into another file.
 */
const ofFile = ({ companyId, id, title }: KosKart) => ({
  context: `Dosya: ${title}`,
  fixed: () => ({ companyId, fileId: id }),
});

/**
 * Keeps three amounts apart: the basis KOSGEB accepted, the sum asked of the bank and the sum the
 * bank allocated. Copying one into another would blur whether the credit can be used. A new credit
 * starts with the bank's decision pending.
 */
export const creditForm = ({ file }: KosDetay, row?: KosKredi): ContractForm => ({
  ...ofFile(file),
  contract: kosKrediKaydet,
  row,
  title: row ? 'Krediyi düzenle' : 'Yeni kredi kaydı',
  description:
    'KOSGEB kurulunun kabul ettiği kredi kullandırım tutarı ile bankanın tahsis ettiği tutar ayrı alanlardır; banka tahsis etmeden kredi kullanılabilir sayılmaz.',
  submitLabel: 'Krediyi kaydet',
  saved: 'Kredi kaydedildi.',
  fields: [
    { ...text('bankName', 'Banka'), required: true, absent: 'Bankanın adını yazın.' },
    choice('bankStatus', 'Banka kararı', KOS_BANK_LABELS, 'bekliyor'),
    {
      ...money('kosgebBasisMinor', 'KOSGEB kurulunun kabul ettiği kredi kullandırıma esas tutar'),
      wide: true,
    },
    money('requestedMinor', 'Bankadan talep edilen tutar'),
    money('bankAllocatedMinor', 'Bankanın tahsis ettiği tutar'),
    { key: 'termMonths', label: 'Vade (ay)', kind: 'integer' },
    date('firstUseOn', 'İlk kredi kullanım tarihi'),
    { ...text('guaranteeNote', 'Kefalet / teminat notu'), wide: true },
  ],
});

/** What a line may give back: money that another line of the file was paid. */
function returnedPayment(supports: KosDetay['supports'], row?: KosSatir): ContractForm['fields'] {
  // The line already linked stays in the list whatever its state, or an edit would lose the link.
  // Any other candidate must be active, have a paid amount, not be a return itself and not be the
  // edited line. With A paid, B unpaid and C returning A, a new line is offered only A, and
  // editing A offers nothing. A paid amount of 0 counts as paid, since only null is excluded.
  const options = supports
    .map(({ line }) => line)
    .filter(
      ({ id, status, paidMinor, returnsLineId }) =>
        id === row?.returnsLineId ||
        (status === 'aktif' && paidMinor !== null && !returnsLineId && id !== row?.id),
    )
    .map(({ id, element }) => ({ value: id, label: element }));
  // With nothing to give back the field is left out altogether; the empty array spreads into the
  // form's fields without a trace.
  return options.length
    ? [
        {
          key: 'returnsLineId',
          label: "KOSGEB'e iadesi yapılan ödeme",
          kind: 'select',
          emptyLabel: 'Bu satır iade değil',
          hint: 'Ödenmiş bir desteğin bir kısmı ya da geri ödemeli desteğin bir taksiti geri veriliyorsa seçin.',
          options,
        },
      ]
    : [];
}

/**
 * Builds the form for one support line and needs the whole detail, because the choices come from
 * the file's credits and its other lines. Active credits are offered, plus the one this line
 * already points to, so an archived credit does not drop out of an edit. A new line starts as a
 * non-repayable support that is still expected.
 */
export const supportLineForm = ({ file, credits, supports }: KosDetay, row?: KosSatir): ContractForm => ({
  ...ofFile(file),
  contract: kosDestekSatiriKaydet,
  row,
  title: row ? 'Destek satırını düzenle' : 'Yeni destek satırı',
  description:
    "Faiz / kâr payı desteği tutarı yalnız KOSGEB Destek Ödeme Oluru'ndaki rakamdan girilir; destek puanı × anapara hibe değildir.",
  submitLabel: 'Satırı kaydet',
  saved: 'Destek satırı kaydedildi.',
  fields: [
    choice('supportKind', 'Destek kolu', SUPPORT_KIND_LABELS, 'geri_odemesiz'),
    choice('state', 'Durum', KOS_SUPPORT_STATE_LABELS, 'beklenen'),
    { ...text('element', 'Destek unsuru'), required: true, wide: true, absent: 'Destek unsurunu yazın.' },
    {
      key: 'creditId',
      label: 'Bağlı kredi',
      kind: 'select',
      emptyLabel: 'Krediye bağlı değil',
      options: credits
        .filter(({ credit }) => credit.status === 'aktif' || credit.id === row?.creditId)
        .map(({ credit }) => ({ value: credit.id, label: credit.bankName })),
    },
    ...returnedPayment(supports, row),
    money('baseMinor', 'Desteğe esas (kurulca kabul edilen) gider'),
    money('officialAmountMinor', 'Kurul kararı / Destek Ödeme Oluru tutarı'),
    text('scoreText', 'Destek puanı (kaynak ifadesi)'),
    money('paidMinor', 'Ödenen tutar'),
    date('paidOn', 'Ödeme tarihi'),
    date('dueOn', 'Beklenen tarih'),
    text('reference', 'Referans'),
  ],
});
