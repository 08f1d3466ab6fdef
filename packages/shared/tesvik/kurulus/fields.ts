// What the formation wizards ask. Most answers decide which steps and questions the process gets.
import { COMPANY_TYPE_LABELS, type CompanyType } from '../../sirket/companies/company-types.ts';
import type { KurulusKind } from './vocabulary.ts';

/** A question in the form of the window's input wizards. */
export interface KurulusField {
  /**
   * The answers are kept under this name. crossChecks reads 'fromType' and 'toType' literally, so
   * a new name must be changed there too.
   */
  key: string;
  label: string;
  kind: 'text' | 'choice' | 'boolean';
  step: 'kapsam' | 'veri' | 'belge';
  /**
   * A yes-or-no question of these wizards isn't required, so it can be left blank when the answer
   * isn't known.
   */
  required: boolean;
  source: string;
  whereToFind: string;
  whatToEnter: string;
  /**
   * False for every field in KURULUS_FIELDS, as none of their specs sets `unknown`; not knowing is
   * expressed by a blank.
   */
  allowUnknown: boolean;
  example?: string;
  choices?: readonly { value: string; label: string }[];
  visibleWhen?: { field: string; equals: string };
}

/**
 * The short form in which fields are written here; build turns it into a KurulusField by renaming
 * where, what and unknown and filling in the defaults.
 */
interface FieldSpec extends Pick<KurulusField, 'key' | 'label' | 'kind' | 'step'> {
  required?: boolean;
  where: string;
  what: string;
  unknown?: boolean;
  example?: string;
  choices?: KurulusField['choices'];
  visibleWhen?: KurulusField['visibleWhen'];
}

/**
 * What remains in rest is example, choices and visibleWhen. They are copied only if the spec has
 * them, so a field without choices lacks the property altogether.
 */
export const build = ({
  key,
  label,
  kind,
  step,
  required = false,
  where,
  what,
  unknown = false,
  ...rest
}: FieldSpec): KurulusField => ({
  key,
  label,
  kind,
  step,
  required,
  source: 'Kullanıcı beyanı ve belgeler',
  whereToFind: where,
  whatToEnter: what,
  allowUnknown: unknown,
  ...rest,
});

/**
 * Every wizard asks for the name first, and just the example differs from one to the next.
 */
const title = (example: string) =>
  build({
    key: 'title',
    label: 'Sürecin adı',
    kind: 'text',
    step: 'kapsam',
    required: true,
    where: 'Adı siz verirsiniz; listede ve raporda bu ad görünür.',
    what: 'Süreci benzerlerinden ayıran kısa bir ad yazın.',
    example,
  });

/**
 * A spec may override required, which stands before it, but not kind, step or choices, which come
 * after. The choices keep the order of the labels: { tacir, esnaf } offers 'Tacir' first, and the
 * key is the value that gets stored.
 */
const choice = (
  spec: Omit<FieldSpec, 'kind' | 'choices' | 'step'>,
  labels: Readonly<Record<string, string>>,
) =>
  build({
    required: true,
    ...spec,
    kind: 'choice',
    step: 'kapsam',
    choices: Object.entries(labels).map(([value, label]) => ({ value, label })),
  });

/**
 * The order of the arguments becomes that of the choices: typesOf('LTD', 'AS') offers LTD before
 * AS.
 */
const typesOf = (...types: CompanyType[]) =>
  Object.fromEntries(types.map((type) => [type, COMPANY_TYPE_LABELS[type]]));

const REASON_WHERE = 'Ortakların kararından ve mali müşavirinizin değerlendirmesinden.';
/**
 * No single reason is required. That at least one is given is a rule across fields, which
 * crossChecks enforces.
 */
const reason = (key: string, label: string, what: string) =>
  build({ key, label, kind: 'boolean', step: 'kapsam', where: REASON_WHERE, what });

/** Why a company type may be chosen; the tax rate alone is no reason. */
const REASON_FIELDS = [
  reason(
    'reasonLiability',
    'Gerekçe: sorumluluğun sınırlanması',
    'Sahiplerin borçlardan sorumluluğu bu seçimi etkiliyorsa Evet deyin.',
  ),
  reason(
    'reasonPartnership',
    'Gerekçe: ortaklık yapısı',
    'Ortak sayısı, pay devri ya da ortak alma planı etkiliyorsa Evet deyin.',
  ),
  reason(
    'reasonCapital',
    'Gerekçe: sermaye ve finansman',
    'Sermaye koşulu, kredi ya da yatırımcı beklentisi etkiliyorsa Evet deyin.',
  ),
  reason(
    'reasonManagement',
    'Gerekçe: yönetim ve temsil',
    'Yönetim organı, temsil ya da denetim düzeni etkiliyorsa Evet deyin.',
  ),
  reason(
    'reasonIncentive',
    'Gerekçe: teşvik ya da ruhsat koşulu',
    'Bir teşvik, ihale ya da ruhsat belirli bir tür istiyorsa Evet deyin.',
  ),
] as const;
/**
 * Taken from the fields themselves, so a reason added above counts in crossChecks at once. The
 * first key is also where that check marks its issue, so the order matters.
 */
export const KURULUS_REASONS: readonly string[] = REASON_FIELDS.map(({ key }) => key);
/**
 * Kept out of REASON_FIELDS on purpose of the rule: if it were in the list, a yes to the tax rate
 * alone would satisfy crossChecks.
 */
export const KURULUS_TAX_REASON = 'reasonTax';

/**
 * The wizards ask the tax reason along with the others, so that crossChecks can tell a choice made
 * on tax alone from one without any reason.
 */
const REASONS = [
  ...REASON_FIELDS,
  reason(
    KURULUS_TAX_REASON,
    'Gerekçe: vergi oranı',
    'Vergi oranı da etkiliyorsa Evet deyin; tek başına gerekçe sayılmaz.',
  ),
];

/** The wizards in which a company type is chosen. */
export const TYPE_DECISION_KINDS: readonly KurulusKind[] = [
  'sahis_isletmesi',
  'sermaye_sirketi',
  'tur_degisikligi',
];

/**
 * The help text promises that a no opens the related step as not applicable, so this suits only
 * questions on which a step depends. The wizard step is 'veri' unless the caller names another.
 */
const question = (key: string, label: string, where: string, step: KurulusField['step'] = 'veri') =>
  build({
    key,
    label,
    kind: 'boolean',
    step,
    where,
    what: 'Hayır derseniz ilgili adım "Uygulanmaz" olarak açılır; bilmiyorsanız boş bırakın.',
  });

const EMPLOYEES = question(
  'hasEmployees',
  'Sigortalı çalışan var mı ya da olacak mı?',
  'İşe alım planından.',
);
/**
 * Asked where a business or branch is being set up. The wizards that change an existing company's
 * seat, type or structure ask for its present INCENTIVES instead.
 */
const INCENTIVE_PLANNED = question(
  'incentivePlanned',
  'Teşvik ya da destek başvurusu planlanıyor mu?',
  'Yatırım planından ve destek duyurularından.',
  'belge',
);

/**
 * The key must equal the `field` of a question in KURULUS_DEVAM_SORULARI, as that is what ties the
 * answer to the questions on continuation.
 */
const incentive = (key: string, label: string, where: string) =>
  build({
    key,
    label,
    kind: 'boolean',
    step: 'belge',
    where,
    what: 'Hayır derseniz bu teşvikin devamı sorulmaz; bilmiyorsanız boş bırakın.',
  });

/**
 * Four answers cover six questions on continuation: 'hasCertificate' and 'hasResearchCentre' each
 * stand for two, one on the document and one on the unused amount.
 */
const INCENTIVES = [
  incentive(
    'hasCertificate',
    'Yatırım teşvik belgesi var mı?',
    'Teşvik Belgeleri ve DİİB ekranından ya da E-TUYS’tan.',
  ),
  incentive(
    'hasResearchCentre',
    'Ar-Ge ya da tasarım merkezi belgesi var mı?',
    'Bakanlığın verdiği belgeden.',
  ),
  incentive(
    'hasSupportProject',
    'Süren hibe ya da destek projesi var mı?',
    'TÜBİTAK, KOSGEB ve diğer kurumlarla yapılan sözleşmelerden.',
  ),
  incentive(
    'hasPayrollIncentive',
    'SGK prim teşvikinden yararlanılıyor mu?',
    'Aylık bildirgelerdeki kanun numaralarından.',
  ),
];

/**
 * The labels come from the caller because the sources differ: internal funds ('ic_kaynak') are
 * offered for an increase but not for a new company.
 */
const capitalSource = (labels: Readonly<Record<string, string>>) =>
  choice(
    {
      key: 'capitalSource',
      label: 'Sermayenin kaynağı',
      where: 'Şirket sözleşmesi taslağından ya da artırım kararından.',
      what: 'Sermayenin nasıl konulacağını seçin.',
    },
    labels,
  );

/**
 * The record type demands an entry for each kind, so a new kind won't compile without its fields.
 * Each kind in TYPE_DECISION_KINDS must include REASONS here; otherwise crossChecks would demand a
 * reason that the wizard never asks for, and the issue would mark a field that isn't there.
 * Likewise 'tur_degisikligi' needs both of its type fields for the comparison of old and new type.
 */
export const KURULUS_FIELDS: Readonly<Record<KurulusKind, readonly KurulusField[]>> = {
  sahis_isletmesi: [
    title('Merkez mağazanın kuruluşu'),
    choice(
      {
        key: 'activity',
        label: 'Faaliyetin niteliği',
        where: 'Yapılacak işten; esnaf ile tacir ayrımını odadan öğrenin.',
        what: 'Faaliyeti tanımlayan seçeneği seçin.',
      },
      { tacir: 'Tacir', esnaf: 'Esnaf', serbest_meslek: 'Serbest meslek' },
    ),
    ...REASONS,
    EMPLOYEES,
    INCENTIVE_PLANNED,
  ],
  sermaye_sirketi: [
    title('Üretim şirketinin kuruluşu'),
    choice(
      {
        key: 'companyType',
        label: 'Şirket türü',
        where: 'Kurucuların kararından.',
        what: 'Kurulacak şirketin türünü seçin.',
      },
      typesOf('LTD', 'AS'),
    ),
    ...REASONS,
    capitalSource({ nakdi: 'Nakit', ayni: 'Ayni (mal ya da hak)', karma: 'Nakit ve ayni' }),
    EMPLOYEES,
    INCENTIVE_PLANNED,
  ],
  sube: [
    title('Ankara şubesinin açılışı'),
    EMPLOYEES,
    question('ownBooks', 'Şube kendi defterini tutacak mı?', 'Merkezin muhasebe düzeninden.'),
    INCENTIVE_PLANNED,
  ],
  merkez_nakli: [
    title('Merkezin Kocaeli’ye nakli'),
    question(
      'otherRegistry',
      'Ticaret sicili müdürlüğü değişiyor mu?',
      'Yeni adresin bağlı olduğu müdürlükten.',
    ),
    question('otherTaxOffice', 'Vergi dairesi değişiyor mu?', 'Yeni adresin bağlı olduğu vergi dairesinden.'),
    EMPLOYEES,
    ...INCENTIVES,
  ],
  tur_degisikligi: [
    title('Limited şirketten anonim şirkete geçiş'),
    choice(
      {
        key: 'fromType',
        label: 'Mevcut tür',
        where: 'Ticaret sicili kaydından.',
        what: 'Bugünkü türü seçin.',
      },
      typesOf('SAHIS', 'ADI_ORTAKLIK', 'KOLLEKTIF', 'KOMANDIT', 'LTD', 'AS', 'KOOP'),
    ),
    choice(
      {
        key: 'toType',
        label: 'Yeni tür',
        where: 'Ortakların kararından.',
        what: 'Geçilecek türü seçin.',
      },
      typesOf('KOLLEKTIF', 'KOMANDIT', 'LTD', 'AS', 'KOOP'),
    ),
    ...REASONS,
    EMPLOYEES,
    ...INCENTIVES,
  ],
  birlesme_bolunme: [
    title('Grup şirketinin devralınması'),
    choice(
      {
        key: 'operation',
        label: 'İşlem',
        where: 'Yönetim organının kararından.',
        what: 'Yapılacak işlemi seçin.',
      },
      {
        devralma: 'Devralma yoluyla birleşme',
        yeni_kurulus: 'Yeni kuruluş yoluyla birleşme',
        tam_bolunme: 'Tam bölünme',
        kismi_bolunme: 'Kısmi bölünme',
      },
    ),
    EMPLOYEES,
    ...INCENTIVES,
  ],
  sermaye_artirimi: [
    title('2026 sermaye artırımı'),
    capitalSource({
      nakdi: 'Nakit',
      ayni: 'Ayni (mal ya da hak)',
      ic_kaynak: 'İç kaynak (yedek akçe, fon, kâr)',
      karma: 'Birden çok kaynak',
    }),
    question('newPartner', 'Yeni ortak giriyor mu?', 'Artırım kararından ve iştirak taahhütnamesinden.'),
  ],
};
