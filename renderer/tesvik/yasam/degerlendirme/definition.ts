/*
 * Turns a fixed list of questions about a planned investment into the definition that the
 * assessment wizard runs on. Three small builders put each question into one of the steps
 * `kapsam`, `veri` and `belge` and fill in what the question leaves out. The caller supplies the
 * end of the key and the certificates to choose from; the other choices come from shared label
 * maps and from the province and priority tables. Field keys are the contract with reading.ts,
 * which looks up the answers by these same strings, and with handed-answers.ts, which fills some
 * of them in advance.
 */
import type { WizardDefinition, WizardFieldDefinition } from '#kit/wizard/engine/definition.ts';
import {
  ENTERPRISE_SCALE_LABELS,
  NACE_CLASSIFICATION_LABELS,
} from '#shared/tesvik/veri/assessment-choices.ts';
import { INVESTMENT_KIND_LABELS } from '#shared/tesvik/veri/investment-kinds.ts';
import { priorityTopics } from '#shared/tesvik/veri/priority-topics.ts';
import { provinceRegion } from '#shared/tesvik/veri/provinces.ts';
import { TESVIK_TECHNOLOGY_LABELS } from '#shared/tesvik/veri/technology-classes.ts';
import { labelOptions } from '#shared/text/options.ts';
import { INCENTIVE_PROGRAM_NAMES } from '#shared/vergi/tesvik/parameter-codes.ts';

/**
 * The five picked properties have to be written out for every question, so none can be added
 * without its help texts. The rest may be left out because `stepOf` supplies `step`, `source`,
 * `required` and `allowUnknown`; others such as `choices`, `unit` or `visibleWhen` simply stay
 * absent.
 */
type Given = Pick<WizardFieldDefinition, 'key' | 'label' | 'kind' | 'whereToFind' | 'whatToEnter'> &
  Partial<WizardFieldDefinition>;

/**
 * Takes the step and its source first and returns a builder for the questions of that step.
 * `given` is spread last, so what a question states wins over the defaults: the title question
 * passes `required: true` and ends up required, with `allowUnknown: false`, step `kapsam` and
 * source `Yatırım planı`. Moving the spread to the front would make every question optional.
 */
const stepOf =
  (step: WizardFieldDefinition['step'], source: string) =>
  (given: Given): WizardFieldDefinition => ({ required: false, allowUnknown: false, step, source, ...given });

/**
 * Questions on what is built and where. `province` and `manualRegion` belong together: the region
 * choice is shown while the province is empty, and its values are the texts '1' to '6', which
 * reading.ts turns into numbers. A province is stored by its bare name; the region in its label is
 * there for reading and is not part of the answer. The kind of investment is required, and
 * reading.ts starts it with a default.
 */
const plan = stepOf('kapsam', 'Yatırım planı');
/**
 * Questions on money, activity code and programme. The amount is the one question that is required
 * and may also be answered as unknown. Its key says minor units, yet the wizard holds it as text
 * such as 50.000.000,00 and reading.ts converts it in both directions. `naceVerificationNote` is
 * tied to the text 'evet' in `naceVerified`, so a change to how booleans are written has to reach
 * this condition too.
 */
const data = stepOf('veri', 'Fizibilite ve faaliyet belgesi');
/**
 * Questions on the application itself. None of them is required, since an assessment can be made
 * and saved before anything has been applied for; left empty, the date, the number and the
 * conditions are read as null.
 */
const paper = stepOf('belge', 'E-TUYS başvurusu');

/**
 * Builds a yes/no question on a fact that the user declares. It goes through `data`, so it lands
 * in step `veri`, carries that step's source and is optional; reading.ts takes an unanswered one
 * as no. For instance, `declaration('usedAssets', …)` gives a boolean field whose answer 'evet'
 * becomes `usedAssets: true` in the saved input. The key must be spelt as in `FLAGS` of
 * handed-answers.ts and `SAVED_FIELDS` of reading.ts, or the question opens without the answer
 * already given.
 */
const declaration = (key: string, label: string, whatToEnter: string) =>
  data({
    key,
    label,
    kind: 'boolean',
    whereToFind: 'Yatırımın içeriğinden ve finansman yapısından siz bilirsiniz.',
    whatToEnter,
  });

/**
 * Shared by the questions on the earthquake zone, the priority list and the local list, so a
 * change of wording shows at all three.
 */
const LISTS = 'Listeler Bakanlığın duyurularındadır.';

/**
 * The part of a certificate that the choice needs. An empty list leaves the question without
 * choices, which does not block an assessment because the question is optional.
 */
export interface CertificateChoice {
  /**
   * Stored as the answer. It has to be the same id that `initialState` fills in from a certificate
   * or a saved assessment, otherwise the filled-in value matches no choice.
   */
  certificateId: string;
  /**
   * Shown as the label and not stored with the answer, so a corrected number leaves saved
   * assessments pointing at the same certificate.
   */
  certificateNo: string;
}

/** What is asked of a planned investment. */
export const assessmentDefinition = (
  key: string,
  certificates: readonly CertificateChoice[],
): WizardDefinition => ({
  key: `tesvik.degerlendirme.${key}`,
  title: 'Başvuru öncesi değerlendirme',
  fields: [
    plan({
      key: 'title',
      label: 'Değerlendirmenin adı',
      kind: 'text',
      required: true,
      example: 'İkinci üretim hattı',
      whereToFind: 'Yatırımı kendi aranızda nasıl anıyorsanız öyle.',
      whatToEnter: 'Listede tanıyacağınız kısa bir ad.',
    }),
    plan({
      key: 'certificateId',
      label: 'Teşvik belgesi',
      kind: 'choice',
      choices: certificates.map(({ certificateId, certificateNo }) => ({
        value: certificateId,
        label: certificateNo,
      })),
      whereToFind: 'Belge çıktıysa Teşvik Belgeleri ve DİİB ekranında kayıtlıdır.',
      whatToEnter: 'Belge çıkana kadar boş bırakın; çıkınca değerlendirmeyi açıp belgeyi seçin.',
    }),
    plan({
      key: 'subject',
      label: 'Yatırım konusu',
      kind: 'text',
      whereToFind: 'Fizibilite raporunda ya da yatırım kararında yazar.',
      whatToEnter: 'Ne üretileceğini ya da hangi hizmetin verileceğini yazın.',
    }),
    plan({
      key: 'investmentKind',
      label: 'Yatırım cinsi',
      kind: 'choice',
      required: true,
      choices: labelOptions(INVESTMENT_KIND_LABELS),
      whereToFind: 'Var olan tesise ek yapılıyorsa komple yeni değildir.',
      whatToEnter: 'Bazı sektörler yalnız belirli yatırım cinslerinde desteklenir.',
    }),
    plan({
      key: 'province',
      label: 'İl',
      kind: 'choice',
      choices: provinceRegion.data.provinces.map(({ name, region }) => ({
        value: name,
        label: `${name} (${region}. bölge)`,
      })),
      whereToFind: 'Yatırımın yapılacağı il.',
      whatToEnter: 'Bölge ilden kendiliğinden gelir.',
    }),
    plan({
      key: 'manualRegion',
      label: 'Bölge',
      kind: 'choice',
      visibleWhen: { field: 'province', equals: '' },
      choices: [1, 2, 3, 4, 5, 6].map((region) => ({ value: String(region), label: `${region}. bölge` })),
      whereToFind: 'Yatırım yeri kesinleşmediyse düşündüğünüz bölge.',
      whatToEnter: 'Yalnız il seçilmediyse kullanılır.',
    }),
    plan({
      key: 'district',
      label: 'İlçe',
      kind: 'text',
      whereToFind: 'Yatırımın yapılacağı ilçe.',
      whatToEnter: 'EK-5 listesindeki ilçeler alt bölge desteğinden yararlanabilir.',
    }),
    plan({
      key: 'industrialZone',
      label: 'OSB veya endüstri bölgesi içinde mi?',
      kind: 'boolean',
      whereToFind: 'Arsa tahsis yazısında yazar.',
      whatToEnter: 'Organize sanayi ya da endüstri bölgesindeyse Evet.',
    }),
    plan({
      key: 'ek5District',
      label: 'İlçe EK-5 listesinde mi?',
      kind: 'boolean',
      whereToFind: 'Karar EK-5. Programdaki liste eksik olabilir.',
      whatToEnter: 'Bakanlık kaydından teyit ettiyseniz Evet.',
    }),
    plan({
      key: 'earthquakeZone',
      label: 'Deprem bölgesi kapsamında mı?',
      kind: 'boolean',
      whereToFind: LISTS,
      whatToEnter: 'İlçenin kapsamda olduğunu teyit ettiyseniz Evet.',
    }),
    data({
      key: 'investmentMinor',
      label: 'Sabit yatırım tutarı',
      kind: 'money',
      unit: 'TL',
      required: true,
      allowUnknown: true,
      example: '50.000.000,00',
      whereToFind: 'Fizibilite raporunda ya da yatırım bütçesinde yazar.',
      whatToEnter: 'Arazi-arsa ve amortismana tabi olmayan kalemler hariç toplam.',
    }),
    data({
      key: 'naceCode',
      label: 'NACE kodu',
      kind: 'text',
      example: '25.99',
      whereToFind: 'Faaliyet belgesinde ya da vergi levhasında yazar.',
      whatToEnter: 'Yatırımın faaliyet kodu. Kod değişirse doğrulama işareti kalkar.',
    }),
    data({
      key: 'naceClassification',
      label: 'Kodun sürümü',
      kind: 'choice',
      required: true,
      choices: labelOptions(NACE_CLASSIFICATION_LABELS),
      whereToFind: 'Faaliyet belgesinin tarihinden ya da üzerindeki açıklamadan anlaşılır.',
      whatToEnter: 'Teknoloji sınıfı yalnız Rev.2.1 koduyla eşlenir.',
    }),
    data({
      key: 'naceVerified',
      label: 'Kod belgeyle doğrulandı mı?',
      kind: 'boolean',
      whereToFind: 'Faaliyet belgesi ya da vergi levhası.',
      whatToEnter: 'Kodu belgeyle karşılaştırdıysanız Evet. O zamana kadar sonuçlar "Belirsiz" kalır.',
    }),
    data({
      key: 'naceVerificationNote',
      label: 'Nasıl doğrulandı',
      kind: 'text',
      visibleWhen: { field: 'naceVerified', equals: 'evet' },
      whereToFind: 'Karşılaştırdığınız belgenin adı ve tarihi.',
      whatToEnter: 'Örneğin "12.03.2026 tarihli faaliyet belgesi".',
    }),
    data({
      key: 'declaredTechnology',
      label: 'Teknoloji sınıfı (beyan)',
      kind: 'choice',
      required: true,
      choices: labelOptions(TESVIK_TECHNOLOGY_LABELS),
      whereToFind: 'Karar EK-1.',
      whatToEnter: 'NACE kodu listedeyse sınıf koddan alınır.',
    }),
    data({
      key: 'scale',
      label: 'İşletme ölçeği',
      kind: 'choice',
      choices: labelOptions(ENTERPRISE_SCALE_LABELS),
      whereToFind: 'KOBİ beyannamesinde yazar.',
      whatToEnter: 'Bilmiyorsanız boş bırakın.',
    }),
    data({
      key: 'targetProgram',
      label: 'Hedeflenen program',
      kind: 'choice',
      choices: labelOptions(INCENTIVE_PROGRAM_NAMES),
      whereToFind: 'Başvurmayı düşündüğünüz program.',
      whatToEnter: 'Boş bırakırsanız beş program da karşılaştırılır.',
    }),
    data({
      key: 'priorityClause',
      label: 'Öncelikli yatırım konusu (md. 9/1)',
      kind: 'choice',
      choices: priorityTopics.data.topics.map(({ clause, title }) => ({
        value: clause,
        label: `(${clause}) ${title}`,
      })),
      whereToFind: 'Kararın 9. maddesinin birinci fıkrası.',
      whatToEnter: 'Yatırımınız bir bende giriyorsa seçin.',
    }),
    data({
      key: 'priorityTopicDeclared',
      label: 'Konu öncelikli / stratejik listede mi?',
      kind: 'boolean',
      whereToFind: LISTS,
      whatToEnter: 'Beyanınızdır; Bakanlık ayrıca değerlendirir.',
    }),
    data({
      key: 'localTopicDeclared',
      label: 'Konu ilin yerel yatırım listesinde mi?',
      kind: 'boolean',
      whereToFind: LISTS,
      whatToEnter: 'Beyanınızdır; Bakanlık ayrıca değerlendirir.',
    }),
    declaration('usedAssets', 'Kullanılmış tesis veya makine var mı?', 'Varsa vergi indirimi uygulanmaz.'),
    declaration(
      'electricity',
      'Elektrik üretim, dağıtım veya depolama mı?',
      'Öyleyse hedef yatırımlarda vergi indirimi uygulanmaz.',
    ),
    declaration(
      'financeInsurance',
      'Finans veya sigorta kurumu mu?',
      'Öyleyse vergi indiriminden yararlanılamaz.',
    ),
    declaration(
      'buildOperateModel',
      'Yap-işlet, yap-işlet-devret veya rödovans mı?',
      'Öyleyse vergi indirimi uygulanmaz.',
    ),
    declaration(
      'preApplicationSpending',
      'Başvurudan önce harcama yapıldı mı?',
      'Başvurudan önceki harcama hiçbir desteğe esas alınmaz.',
    ),
    paper({
      key: 'applicationDate',
      label: 'Başvuru tarihi',
      kind: 'date',
      whereToFind: 'E-TUYS başvuru ekranında yazar.',
      whatToEnter: 'Henüz başvurmadıysanız boş bırakın.',
    }),
    paper({
      key: 'applicationRef',
      label: 'E-TUYS başvuru numarası',
      kind: 'text',
      whereToFind: 'E-TUYS başvuru ekranında yazar.',
      whatToEnter: 'Belge çıkınca yaşam döngüsünde başvuru bilgisi olarak görünür.',
    }),
    paper({
      key: 'specialConditions',
      label: 'Özel şartlar',
      kind: 'text',
      whereToFind: 'İzinler, çağrı koşulları ya da Bakanlığın yazısı.',
      whatToEnter: 'Başvuruyu etkileyen şart varsa yazın.',
    }),
  ],
});
