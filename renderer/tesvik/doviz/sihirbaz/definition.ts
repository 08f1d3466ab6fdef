/*
 * Describes the wizard that gathers the details of one currency sale: its questions in three
 * steps, when they appear and how the typed text is checked. The field and money helpers complete
 * each question with shared defaults. A field's validator sees its own text and answers with a
 * sentence or null, while rules that compare several answers run in crossChecks. The commission
 * and the rate unit are read with the sale form's own functions, so wizard and form agree on what
 * is valid.
 */
import { convertField, type FieldErrorMap } from '#kit/fields/field-conversion.ts';
import type {
  WizardDefinition,
  WizardFieldDefinition,
  WizardIssue,
  WizardValues,
} from '#kit/wizard/engine/definition.ts';
import {
  DD_DAYANAK_TARIHLERI,
  DD_ISLEM_TURLERI,
  DD_ISLEM_TURU_ADLARI,
} from '#shared/parametre/doviz/islem-turleri.ts';
import { LEHTAR_UYARISI, lehtarAyri } from '#shared/tesvik/doviz/kosullar.ts';
import { exchangeRateOf } from '#shared/text/exchange-rate.ts';
import { parseMoneyInput } from '#shared/text/money-input.ts';
import { labelOptions } from '#shared/text/options.ts';
import { FOREIGN_OPTIONS } from '../formlar/options.ts';
import { commissionOf, rateUnitOf } from '../formlar/sale-draft.ts';

/**
 * The defaults stand before the spread, so whatever a question gives itself wins: required is
 * false unless stated. The picked keys are those without a sensible default, and the compiler asks
 * for them.
 */
const field = (
  given: Pick<WizardFieldDefinition, 'key' | 'label' | 'kind' | 'step' | 'whereToFind' | 'whatToEnter'> &
    Partial<WizardFieldDefinition>,
): WizardFieldDefinition => ({
  required: false,
  allowUnknown: false,
  source: 'Banka ve satış belgeleri',
  ...given,
});

/**
 * Keeps three outcomes apart: an amount in minor units, null as the parser returns it, and
 * undefined for text that it refused. Merging the last two would let unreadable text pass, because
 * moneyRule accepts null.
 */
const moneyOr = (text: string): bigint | null | undefined => {
  try {
    return parseMoneyInput(text);
  } catch {
    // The parser's own error is dropped here; moneyRule puts in its place a sentence that names
    // the field.
    return undefined;
  }
};

/** The engine reads amounts as spreadsheets write them; the sale takes them as they are typed here. */
const moneyRule = (label: string) => (text: string) => {
  const minor = moneyOr(text);
  if (minor === undefined) return `“${label}” 1.234,56 biçiminde yazılmalıdır.`;
  // Zero is allowed. The upper bound is the largest integer that a number holds exactly,
  // 9007199254740991 minor units; above it a conversion from bigint could change digits. The text
  // 10.000,00 becomes 1000000n and passes.
  return minor !== null && (minor < 0n || minor > BigInt(Number.MAX_SAFE_INTEGER))
    ? `“${label}” sıfır veya pozitif bir tutar olmalıdır.`
    : null;
};

/**
 * Callers can't set kind, since the rule fits money alone. The label is used twice, for the
 * question and inside the error sentence.
 */
const money = (given: Omit<Parameters<typeof field>[0], 'kind'>): WizardFieldDefinition =>
  field({ ...given, kind: 'money', validate: moneyRule(given.label) });

/** The reader's own sentence says what is wrong. */
const readBy =
  (read: (text: string) => unknown) =>
  (text: string): string | null => {
    // Turns a reader that throws into a validator that returns text. The map lives for one call
    // and its single key 'text' is arbitrary; the value read is thrown away, and just the error
    // left in the map counts. No error gives null, which means valid.
    const errors: FieldErrorMap = {};
    convertField(errors, 'text', () => read(text), null);
    return errors.text ?? null;
  };

/** As the sale's form asks: a deduction has a name and an amount. */
function deductionIssues({ kesintiAd = '', kesintiTutar = '' }: WizardValues): WizardIssue[] {
  // Unanswered questions arrive as undefined and become empty text, and trimming makes blanks
  // count as empty too. The boolean question about proof isn't looked at here.
  const [name, amount] = [kesintiAd.trim(), kesintiTutar.trim()];
  // An amount needs a name of at least two characters: 50,00 with the name A is reported at the
  // name. A name without an amount is reported at the amount, and with both empty there is no
  // issue. The two cases exclude each other, so at most one issue comes back.
  if (amount && name.length < 2)
    return [{ key: 'kesintiAd', label: 'Kesintinin adı', message: 'Kesinti adını yazın.' }];
  return name && !amount
    ? [{ key: 'kesintiTutar', label: 'Kesintinin tutarı', message: 'Kesinti tutarını yazın.' }]
    : [];
}

/**
 * Built from the keys of the map that also labels the basis date in the sale's sheet. A kind added
 * to that map gets the question here without a further change.
 */
const WITH_BASIS = { field: 'islemTuru', oneOf: Object.keys(DD_DAYANAK_TARIHLERI) };

/**
 * The keys are more than labels: crossChecks and deductionIssues read the answers by these names,
 * and visibleWhen and dependsOn refer to them as text, so a renamed key must change there as well.
 * The rate is asked together with its unit because some currencies are quoted for 100 units and
 * not for one.
 */
export const DOVIZ_SIHIRBAZI: WizardDefinition = {
  key: 'tesvik.doviz-donusum',
  title: 'Döviz satışının desteği',
  fields: [
    field({
      key: 'islemTuru',
      label: 'İşlem türü',
      kind: 'choice',
      step: 'kapsam',
      required: true,
      choices: labelOptions(DD_ISLEM_TURU_ADLARI),
      whereToFind: 'Dövizin hangi ihracattan geldiğini satış belgelerinden görebilirsiniz.',
      whatToEnter: 'Satılacak dövizin dayandığı ihracat türünü seçin; destek oranı türe göre değişir.',
    }),
    field({
      key: 'islemTarihi',
      label: 'İşlem tarihi',
      kind: 'date',
      step: 'kapsam',
      required: true,
      whereToFind: 'Bankanın döviz satış dekontunda yazar.',
      whatToEnter: 'Dövizin TCMB’ye satıldığı ya da satılacağı gün.',
    }),
    field({
      key: 'dayanakTarihi',
      label: 'Dayanak tarihi',
      kind: 'date',
      step: 'kapsam',
      required: true,
      visibleWhen: WITH_BASIS,
      whereToFind: 'Hizmet ihracatında faturada, serbest bölgede çıkış belgesinde yazar.',
      whatToEnter:
        'Hizmette en eski kesin fatura tarihi, serbest bölgede çıkışın onaylandığı tarih. 180 günlük satış süresi bu tarihten başlar.',
    }),
    field({
      key: 'paraBirimi',
      label: 'Para birimi',
      kind: 'choice',
      step: 'veri',
      required: true,
      choices: FOREIGN_OPTIONS,
      whereToFind: 'Döviz hesabınızın para birimidir.',
      whatToEnter: 'Satılan dövizi seçin.',
    }),
    money({
      key: 'tutar',
      label: 'Satılan döviz tutarı',
      step: 'veri',
      required: true,
      example: '10.000,00',
      whereToFind: 'Bankanın döviz satış dekontunda yazar.',
      whatToEnter: 'Satılan tutarı kendi para biriminde yazın.',
    }),
    field({
      key: 'kur',
      label: 'İşlem kuru',
      kind: 'text',
      step: 'veri',
      validate: readBy(exchangeRateOf),
      dependsOn: ['paraBirimi', 'islemTarihi'],
      example: '40,5',
      whereToFind: 'Satış günü saat 11.00’de ilan edilen TCMB döviz alış kurudur; dekontta da yazar.',
      whatToEnter: 'Bir birim (ya da aşağıda yazdığınız kadar birim) dövizin TL karşılığı.',
    }),
    field({
      key: 'kurBirimi',
      label: 'Kur kaç birim için',
      kind: 'integer',
      step: 'veri',
      validate: readBy(rateUnitOf),
      example: '1',
      whereToFind: 'TCMB, Japon yeni gibi paraların kurunu 100 birim için verir.',
      whatToEnter: 'Boş bırakılırsa 1 sayılır.',
    }),
    field({
      key: 'kurKaynagi',
      label: 'Kurun kaynağı',
      kind: 'text',
      step: 'veri',
      example: 'Banka dekontu',
      whereToFind: 'Kuru nereden okuduysanız orası.',
      whatToEnter: 'Belgenin ya da bültenin adını yazın.',
    }),
    field({
      key: 'komisyon',
      label: 'Komisyon oranı',
      kind: 'text',
      step: 'veri',
      validate: readBy(commissionOf),
      example: '0,125',
      whereToFind: 'Bankanızın bildirdiği orandır.',
      whatToEnter:
        'Ondalık yazın (%12,5 için 0,125). Boş bırakılırsa parametre defterindeki oran kullanılır.',
    }),
    field({
      key: 'bankaAdi',
      label: 'Aracı banka',
      kind: 'text',
      step: 'belge',
      whereToFind: 'Dövizi sattığınız bankadır.',
      whatToEnter: 'Bankanın adını yazın.',
    }),
    field({
      key: 'anaparaLehtari',
      label: 'Anapara lehtarı',
      kind: 'text',
      step: 'belge',
      whereToFind: 'Banka talimatında yazar.',
      whatToEnter: 'Satılan dövizin TL karşılığını alan.',
    }),
    field({
      key: 'destekLehtari',
      label: 'Destek lehtarı',
      kind: 'text',
      step: 'belge',
      whereToFind: 'Banka talimatında yazar.',
      whatToEnter: 'Desteği alan. Yalnız aracılı ihracatta anapara lehtarından farklı olabilir.',
    }),
    field({
      key: 'kesintiAd',
      label: 'Kesintinin adı',
      kind: 'text',
      step: 'belge',
      whereToFind: 'Banka dekontunda destekten düşülen tutarın açıklamasıdır.',
      whatToEnter: 'Kesinti yoksa boş bırakın.',
    }),
    money({
      key: 'kesintiTutar',
      label: 'Kesintinin tutarı',
      step: 'belge',
      unit: 'TL',
      whereToFind: 'Banka dekontunda yazar.',
      whatToEnter: 'Kesilen tutarı TL olarak yazın.',
    }),
    field({
      key: 'kesintiDogrulandi',
      label: 'Kesinti belgeyle doğrulandı mı?',
      kind: 'boolean',
      step: 'belge',
      whereToFind: 'Dekont ya da banka yazısı elinizdeyse doğrulanmıştır.',
      whatToEnter: 'Belgesi olmayan kesinti destekten düşülmez.',
    }),
  ],
  // Two different beneficiaries are accepted for 'ihracat_aracili' alone. While the kind is
  // unanswered the comparison still runs, since undefined differs from that value too. The issue
  // is tied to the support beneficiary, the second of the two questions. Deduction issues follow,
  // so both sorts can be reported at once.
  crossChecks: (values: WizardValues) => [
    ...(values.islemTuru !== 'ihracat_aracili' && lehtarAyri(values.anaparaLehtari, values.destekLehtari)
      ? [{ key: 'destekLehtari', label: 'Destek lehtarı', message: LEHTAR_UYARISI }]
      : []),
    ...deductionIssues(values),
  ],
};

/**
 * Narrows free text to a known kind without a cast, as find returns the list's own member.
 * Undefined or an unknown text gives 'ihracat', so callers get a valid kind but can't tell a
 * missing answer from a real choice of it.
 */
export const saleKindOf = (value: string | undefined) =>
  DD_ISLEM_TURLERI.find((kind) => kind === value) ?? 'ihracat';
