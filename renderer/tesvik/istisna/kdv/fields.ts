// What each VAT exemption wizard asks. A field's key is that of the request's own field.
import type {
  WizardDefinition,
  WizardFieldDefinition,
  WizardIssue,
  WizardValues,
} from '#kit/wizard/engine/definition.ts';
import { KDV_QUESTIONS } from '#shared/tesvik/istisna/kdv/condition-texts.ts';
import {
  EXEMPTION_RATE_LABELS,
  G20_COMPONENT_LABELS,
  G20_SOFTWARE_KINDS,
  IMPORT_LINE_LABELS,
  KDV_WIZARD_LABELS,
  type KdvWizard,
  M13_RECIPIENT_LABELS,
  MACHINE_EVENT_LABELS,
  SERVICE_EXPORT_LABELS,
} from '#shared/tesvik/istisna/kdv/vocabulary.ts';
import { tryParseMoneyText } from '#shared/text/money-input.ts';
import { labelOptions } from '#shared/text/options.ts';

/** Under these the unfinished entries are kept. */
export const KDV_SIHIRBAZ_ANAHTARI: Readonly<Record<KdvWizard, string>> = {
  gecici20: 'istisna.kdv.gecici20',
  m13: 'istisna.kdv.m13',
  d13: 'istisna.kdv.d13',
  hizmet_ihracati: 'istisna.kdv.hizmet-ihracati',
  ithalat: 'istisna.kdv.ithalat',
};

/**
 * Also serves as a mark: `isPrice` recognises price fields by this unit, so a money field with
 * another unit does not count as a price.
 */
const PRICE_UNIT = 'TL (KDV hariç)';

/**
 * These five parts must be given for a field; the rest is optional and, where given, replaces a
 * default of `build`.
 */
type Spec = Pick<WizardFieldDefinition, 'key' | 'label' | 'kind' | 'whereToFind' | 'whatToEnter'> &
  Partial<WizardFieldDefinition>;

/**
 * Null means that the text can be read as money. Otherwise the label is put before the parser's
 * message, so that the user sees which field is meant.
 */
function moneyError(label: string, text: string): string | null {
  const read = tryParseMoneyText(text);
  return read.ok ? null : `"${label}": ${read.message}`;
}

/**
 * The order of the spreads matters: general defaults, then what money fields add, then the spec,
 * which wins. A VAT amount with the unit 'TL' thus loses PRICE_UNIT but keeps the money check.
 */
function build(spec: Spec): WizardFieldDefinition {
  const money = spec.kind === 'money';
  return {
    step: 'veri',
    required: false,
    allowUnknown: false,
    source: money ? 'Fatura / sözleşme / kayıtlar' : 'Kullanıcı beyanı ve belgeler',
    ...(money && { unit: PRICE_UNIT, validate: (text: string) => moneyError(spec.label, text) }),
    ...spec,
  };
}

/**
 * Each wizard's list begins with this field under the same key; only the label differs. It belongs
 * to the step 'kapsam' and is required, against both defaults of `build`.
 */
const date = (label: string) =>
  build({
    key: 'date',
    label,
    kind: 'date',
    step: 'kapsam',
    required: true,
    whereToFind: 'Faturada ya da gümrük beyannamesinde yazar.',
    whatToEnter: 'KDV oranları ve makinenin izleme süresi bu güne göre okunur.',
  });

/** An open question leaves the exemption to be verified; so it may stay open, but not unseen. */
const questions = (wizard: KdvWizard, required = true) =>
  Object.entries(KDV_QUESTIONS[wizard]).map(([key, { label, proof }]) =>
    build({
      key,
      label,
      kind: 'boolean',
      step: 'kapsam',
      required,
      allowUnknown: true,
      whereToFind: `Bakılacak belge: ${proof}.`,
      whatToEnter:
        'Belgeyle gösterebiliyorsanız Evet, doğru değilse Hayır seçin. Emin değilseniz açık bırakın: istisna uygulanmaz, sonuç doğrulanmalı kalır.',
    }),
  );

/**
 * A single price stays optional, as a purchase may consist of one kind only; `withoutPrice` asks
 * for at least one of them. `rest` comes last, so the import lines can put their own hints in
 * place of these.
 */
const price = (key: string, label: string, rest: Partial<WizardFieldDefinition> = {}) =>
  build({
    key,
    label,
    kind: 'money',
    whereToFind: 'Faturanın ilgili satırlarında, KDV hariç tutar.',
    whatToEnter: 'Bu türden satırların toplamını yazın; yoksa boş bırakın.',
    ...rest,
  });

/**
 * The same object stands in all five lists. It is not required: as its hint says, the general rate
 * applies where nothing is chosen.
 */
const RATE = build({
  key: 'rate',
  label: 'Vergili kalemlerin KDV oranı',
  kind: 'choice',
  choices: labelOptions(EXEMPTION_RATE_LABELS),
  whereToFind: 'Faturanın KDV oranı sütununda yazar.',
  whatToEnter: 'Seçmezseniz genel oran uygulanır. Oranın değeri Parametreler defterinden okunur.',
});

/**
 * The unit is set to plain 'TL' on purpose. With the default of `build` these fields would pass
 * for prices, and a form holding only VAT amounts would satisfy `withoutPrice`.
 */
const vatAmount = (key: string, label: string, whereToFind: string, whatToEnter: string) =>
  build({ key, label, kind: 'money', unit: 'TL', whereToFind, whatToEnter });

/**
 * Shared by four wizards; the import wizard leaves them out. For the other calculated VAT an empty
 * field and a 0 are different answers, as its hint tells the user: only with a 0 can the deduction
 * be worked out.
 */
const VAT_FIELDS = [
  vatAmount(
    'loadedDirect',
    'Bu işlem için yüklenilen KDV',
    'İşlemle doğrudan ilgili alış faturaları.',
    'Doğrudan bu işleme ait alışların KDV toplamını yazın.',
  ),
  vatAmount(
    'loadedShared',
    'Genel giderlerden pay',
    'Dönemin genel gider faturaları ve dağıtım tablonuz.',
    'Genel giderlerin KDV’sinden bu işleme düşen payı yazın.',
  ),
  vatAmount(
    'otherCalculatedVat',
    'Dönemin diğer hesaplanan KDV’si',
    'Dönemin KDV beyannamesi ya da 391 hesabı.',
    'Bu işlem dışındaki satışların KDV’sini yazın; yoksa 0 yazın. Boş kalırsa indirim hesaplanmaz.',
  ),
  vatAmount(
    'carriedIn',
    'Önceki dönemden devreden KDV',
    'Önceki dönemin KDV beyannamesi ya da 190 hesabı.',
    'Devreden yoksa boş bırakın.',
  ),
];

/**
 * The kind itself becomes the field's key, so 'bakim_destek' is also the name under which
 * `withoutKind` reads the price. A kind without a label is shown by its key.
 */
const kindPrices = (labels: Readonly<Record<string, string>>, ...kinds: readonly string[]) =>
  kinds.map((kind) => price(kind, labels[kind] ?? kind));

/**
 * Gives a pair of kind and price. The suffix '' makes softwareKind and softwareAmount, '2' makes
 * softwareKind2 and softwareAmount2. `withoutKind` goes through the same two suffixes, so a third
 * pair has to be added there as well.
 */
const software = (suffix: '' | '2') => [
  build({
    key: `softwareKind${suffix}`,
    label: suffix ? 'İkinci yazılımın türü' : 'Satılan yazılımın türü',
    kind: 'choice',
    choices: [...G20_SOFTWARE_KINDS, 'diger_yazilim' as const].map((value) => ({
      value,
      label: G20_COMPONENT_LABELS[value],
    })),
    whereToFind: 'Ürünün tanıtım belgesi ve bölge projesinin konusu.',
    whatToEnter: 'Kanunun saydığı türlerden birine girdiğini gösteremiyorsanız son seçeneği seçin.',
  }),
  price(`softwareAmount${suffix}`, suffix ? 'İkinci yazılımın bedeli' : 'Yazılımın bedeli'),
];

/**
 * The record type demands a list for each wizard. Within a list, the key must be unique, since
 * values are read by it. In m13 the event date is shown and required only once an event kind is
 * chosen, so a machine still in use needs neither.
 */
const FIELDS: Readonly<Record<KdvWizard, readonly WizardFieldDefinition[]>> = {
  gecici20: [
    date('Satış tarihi'),
    ...questions('gecici20'),
    ...software(''),
    ...software('2'),
    ...kindPrices(G20_COMPONENT_LABELS, 'bakim_destek'),
    build({
      key: 'supportKind',
      label: 'Bakım ve lisans hizmetinin türü',
      kind: 'choice',
      choices: [
        { value: 'bakim_destek', label: 'Bakım ve destek (vergili)' },
        { value: 'guncelleme', label: 'Güncelleme ya da süreli lisansın yenilenmesi (istisna)' },
      ],
      whereToFind: 'Satış faturası ve hizmet sözleşmesi.',
      whatToEnter: 'İkisi bir aradaysa bedellerini ayırıp iki ayrı hesap yapın. Bedel yoksa boş bırakın.',
    }),
    ...kindPrices(G20_COMPONENT_LABELS, 'danismanlik', 'egitim', 'donanim'),
    RATE,
    ...VAT_FIELDS,
  ],
  m13: [
    date('Teslim tarihi'),
    build({
      key: 'recipient',
      label: 'Alıcının faaliyet yeri',
      kind: 'choice',
      step: 'kapsam',
      required: true,
      allowUnknown: true,
      choices: labelOptions(M13_RECIPIENT_LABELS),
      whereToFind: 'Bölge, merkez ya da laboratuvar belgesinde yazar.',
      whatToEnter: 'Makineyi alan şirketin belgesindeki niteliği seçin.',
    }),
    ...questions('m13'),
    price('newAmount', 'Yeni makine ve teçhizat'),
    price('usedAmount', 'Kullanılmış makine'),
    price('outOfScopeAmount', 'Kapsam dışı aksam ve parça'),
    RATE,
    ...VAT_FIELDS,
    build({
      key: 'eventKind',
      label: 'Satış, devir ya da amaç dışı kullanım',
      kind: 'choice',
      choices: labelOptions(MACHINE_EVENT_LABELS),
      whereToFind: 'Satış faturası, devir sözleşmesi ya da kullanım kaydı.',
      whatToEnter: 'Makine hâlâ amacına uygun kullanılıyorsa boş bırakın.',
    }),
    build({
      key: 'eventDate',
      label: 'Olay tarihi',
      kind: 'date',
      visibleWhen: { field: 'eventKind', notEmpty: true },
      requiredWhen: { field: 'eventKind', notEmpty: true },
      whereToFind: 'Satış faturası, devir sözleşmesi ya da kullanım kaydı.',
      whatToEnter: 'Satış, devir ya da amaç dışı kullanımın ilk günü.',
    }),
  ],
  d13: [
    date('Alış tarihi'),
    ...questions('d13'),
    price('machineAmount', 'Belge kapsamındaki makine ve teçhizat'),
    price('softwareAmount', 'Belge kapsamındaki yazılım ve gayri maddi hak'),
    price('outOfListAmount', 'Belge listesi dışındaki alım'),
    RATE,
    ...VAT_FIELDS,
  ],
  hizmet_ihracati: [
    date('Fatura tarihi'),
    ...questions('hizmet_ihracati'),
    ...kindPrices(SERVICE_EXPORT_LABELS, 'hizmet', 'yurt_ici_hizmet', 'mal'),
    RATE,
    ...VAT_FIELDS,
  ],
  ithalat: [
    date('Beyanname tescil tarihi'),
    // Which of them matter depends on what was imported.
    ...questions('ithalat', false),
    ...Object.entries(IMPORT_LINE_LABELS).map(([kind, label]) =>
      price(kind, label, {
        whereToFind: 'Gümrük beyannamesinde KDV matrahı olarak yazar.',
        whatToEnter: 'Gümrük kıymetine vergi ve giderler eklenmiş KDV matrahını yazın; yoksa boş bırakın.',
      }),
    ),
    RATE,
  ],
};

const isPrice = ({ unit }: WizardFieldDefinition) => unit === PRICE_UNIT;

/**
 * Gives one issue when no price field is filled in, and none otherwise. For d13 it looks at
 * machineAmount, softwareAmount and outOfListAmount, but not at the four VAT amounts.
 */
function withoutPrice(fields: readonly WizardFieldDefinition[], values: WizardValues): WizardIssue[] {
  const prices = fields.filter(isPrice);
  // Looks at the text and not at the amount: spaces alone count as empty, while '0,00' counts as
  // filled in.
  if (prices.some(({ key }) => values[key]?.trim())) return [];
  // The issue is attached to the first price field of the list, for m13 newAmount and for gecici20
  // softwareAmount. The fallback to the date covers a list without prices.
  return [
    {
      key: prices[0]?.key ?? 'date',
      label: 'Bedel',
      message: 'En az bir bedel alanını doldurun; bedel olmadan istisna işlem bedeli ve KDV hesaplanamaz.',
    },
  ];
}

/** A condition between the two fields would ask for the kind again at every change of the price. */
const withoutKind = (values: WizardValues): WizardIssue[] => [
  ...['', '2'].flatMap((suffix) =>
    values[`softwareAmount${suffix}`]?.trim() && !values[`softwareKind${suffix}`]
      ? [
          {
            key: `softwareKind${suffix}`,
            label: 'Yazılımın türü',
            message: 'Bedelini yazdığınız yazılımın türünü seçin.',
          },
        ]
      : [],
  ),
  ...(values.bakim_destek?.trim() && !values.supportKind
    ? [
        {
          key: 'supportKind',
          label: 'Bakım ve lisans hizmetinin türü',
          message: 'Bedelin bakım ve desteğe mi, güncelleme ya da lisans yenilemeye mi ait olduğunu seçin.',
        },
      ]
    : []),
];

/** A saved result that is corrected has a draft of its own. */
export const buildKdvSihirbazi = (wizard: KdvWizard, openedId?: string): WizardDefinition => ({
  key: [KDV_SIHIRBAZ_ANAHTARI[wizard], openedId].filter(Boolean).join('.'),
  title: KDV_WIZARD_LABELS[wizard],
  fields: FIELDS[wizard],
  // The check of kinds is limited to gecici20 because d13 has a softwareAmount too, but no
  // softwareKind; there it would ask for a field that the form does not have. In gecici20 a filled
  // softwareAmount2 with an empty softwareKind2 gives an issue on softwareKind2, whatever the
  // first pair holds.
  crossChecks: (values) => [
    ...withoutPrice(FIELDS[wizard], values),
    ...(wizard === 'gecici20' ? withoutKind(values) : []),
  ],
});
