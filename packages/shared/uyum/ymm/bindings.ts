// Which lines of the annual return a sworn adviser's file holds, and the module that has calculated each.
import { KALEM_TANIMI, type VergiTuru } from '../teblig49/items.ts';

/**
 * The `Record` types keyed by this list make the compiler demand a label and a set of documents
 * for a module added here.
 */
export const YMM_MODULES = [
  'arge-indirim',
  'teknokent-istisna',
  'fikri-hak',
  'hizmet-ihracati',
  'yatirimci-indirimi',
  'yatirim-katkisi',
] as const;
export type YmmModule = (typeof YMM_MODULES)[number];
export const YMM_MODULE_LABELS: Readonly<Record<YmmModule, string>> = {
  'arge-indirim': 'Ar-Ge ve tasarım indirimi',
  'teknokent-istisna': 'Teknokent kazanç istisnası',
  'fikri-hak': 'Sınai mülkiyet hakları istisnası',
  'hizmet-ihracati': 'Hizmet ihracatı indirimi',
  'yatirimci-indirimi': 'Teknogirişim sermaye desteği indirimi',
  'yatirim-katkisi': 'Katkı kullanım defteri',
};

/**
 * One line of the return. `module` and `note` steer `evaluateYmmKalem`, while `documents` tells
 * the user what to collect and plays no part in the verdict.
 */
export interface YmmBinding {
  /** The line's id in communiqué 49's list. */
  kalemId: string;
  vergi: VergiTuru;
  /**
   * Null marks a line followed by hand: there is no result to compare, so the declared amount and
   * the paper alone decide whether it is ready.
   */
  module: YmmModule | null;
  /**
   * The evaluation reads this only for a line without a module, where it replaces the general
   * message until the item is ready.
   */
  note: string | null;
  /** The papers on which the amount rests. */
  documents: readonly string[];
}

/**
 * Papers depend on the module and not on the line, so the corporate and the income tax line of one
 * module share the same array.
 */
const DOCUMENTS: Readonly<Record<YmmModule, readonly string[]>> = {
  'arge-indirim': [
    'Ar-Ge ya da tasarım merkezi belgesi veya proje destek kararı',
    'Proje bazında harcama dökümü',
    'Harcama faturaları ve ücret bordroları',
  ],
  'teknokent-istisna': [
    'Bölgede yer aldığını gösteren yönetici şirket yazısı',
    'Proje kabul yazısı',
    'İstisna kazancın hesap tablosu',
  ],
  'fikri-hak': [
    'Patent ya da faydalı model belgesi',
    'Lisans, devir ya da satış sözleşmesi',
    'Kazancın buluşa atfedildiği hesap',
  ],
  'hizmet-ihracati': [
    'Yurt dışındaki müşteriyle sözleşme',
    'Müşteri adına düzenlenen faturalar',
    "Kazancın Türkiye'ye getirildiğini gösteren banka belgesi",
  ],
  'yatirimci-indirimi': [
    'Sermaye desteği sözleşmesi',
    'Sermayenin ödendiğini gösteren banka belgesi',
    'Desteklenen girişimin belgesi',
  ],
  'yatirim-katkisi': [
    'Yatırım teşvik belgesi ve ekli listeleri',
    'Yatırım harcamalarının faturaları',
    'İndirimli orana giren matrahın hesap tablosu',
  ],
};

/**
 * Takes the papers from `DOCUMENTS`, so a line with a module can't list papers that differ from
 * those of its module.
 */
const bound = (kalemId: string, vergi: VergiTuru, module: YmmModule, note: string | null = null) => ({
  kalemId,
  vergi,
  module,
  note,
  documents: DOCUMENTS[module],
});
/**
 * Without a module there are no papers to look up and no default explanation, so both `note` and
 * `documents` have to be given.
 */
const byHand = (kalemId: string, vergi: VergiTuru, note: string, documents: readonly string[]) => ({
  kalemId,
  vergi,
  module: null,
  note,
  documents,
});

/**
 * Both lines of `yatirim-katkisi` carry this note because their amount is a tax base. Typing the
 * tax forgone instead would put a different quantity next to the module's amount.
 */
const REDUCED_BASE = 'Beyannamedeki indirimli vergi oranına tabi matrahı yazın; alınmayan vergiyi değil.';

/**
 * Each module appears twice, once under `KV` and once under `GV`, so a module alone doesn't
 * identify a line; `fikri-hak`, for instance, serves both `a7` and `g1`. `kalemId` must stay
 * unique, since `ymmBinding` returns the first match, and must exist in `KALEM_TANIMI`, or
 * `kalemOf` shows the bare id with no law.
 */
export const YMM_KALEM_BAGLARI: readonly YmmBinding[] = [
  bound('a7', 'KV', 'fikri-hak'),
  bound('a10', 'KV', 'teknokent-istisna'),
  byHand(
    'a11',
    'KV',
    'Araştırma altyapılarının kazanç istisnası programda hesaplanmaz; tutarı ve belgesini elle kaydedin.',
    ['Araştırma altyapısı yeterlik kararı', 'İstisna kazancın hesap tablosu'],
  ),
  byHand(
    'b1',
    'KV',
    'Yürürlükten kalkan maddeden devreden Ar-Ge indirimi programda hesaplanmaz; tutarı ve belgesini elle kaydedin.',
    ['Devreden indirimin önceki yıl beyannameleri', 'O yılların tasdik raporları'],
  ),
  bound('b2', 'KV', 'arge-indirim'),
  bound('b3', 'KV', 'hizmet-ihracati'),
  bound('b5', 'KV', 'yatirimci-indirimi'),
  byHand(
    'b6',
    'KV',
    'Teknokentteki girişimlere verilen sermaye desteği programda hesaplanmaz; tutarı ve belgesini elle kaydedin.',
    ['Sermaye desteği sözleşmesi', 'Sermayenin ödendiğini gösteren banka belgesi'],
  ),
  bound('u2', 'KV', 'yatirim-katkisi', REDUCED_BASE),
  bound('g1', 'GV', 'fikri-hak'),
  bound('g4', 'GV', 'teknokent-istisna'),
  bound('g5', 'GV', 'hizmet-ihracati'),
  bound('g6', 'GV', 'arge-indirim'),
  bound(
    'g7',
    'GV',
    'yatirimci-indirimi',
    'Modül yalnız 5746 sayılı Kanundaki teknogirişim sermaye desteğini hesaplar; satırda teknokent sermaye desteği de varsa fark ondan doğar.',
  ),
  bound('gu1', 'GV', 'yatirim-katkisi', REDUCED_BASE),
];

/**
 * An id that isn't bound gives undefined, which the caller has to handle; that is different from a
 * binding whose `module` is null.
 */
export const ymmBinding = (kalemId: string): YmmBinding | undefined =>
  YMM_KALEM_BAGLARI.find((binding) => binding.kalemId === kalemId);

/** What the communiqué's list calls the line, and the law behind it. */
export const kalemOf = ({ kalemId }: Pick<YmmBinding, 'kalemId'>): { ad: string; mevzuat: string } =>
  KALEM_TANIMI.get(kalemId) ?? { ad: kalemId, mevzuat: '' };
