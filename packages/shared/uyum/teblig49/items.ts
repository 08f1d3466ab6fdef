// The exemptions, deductions and applications of the annual returns, as communique 49 groups them.
export const TEBLIG49_VERGI_TURLERI = ['KV', 'GV'] as const;
/**
 * Derived from the list above, so a new code widens the type by itself. Most functions here take
 * the tax as the boolean gv instead, where true means the income tax.
 */
export type VergiTuru = (typeof TEBLIG49_VERGI_TURLERI)[number];
/**
 * The keys repeat the codes of the list, but "as const" doesn't check that none is missing: a new
 * code needs a name here as well.
 */
export const TEBLIG49_VERGI_TURU_ADLARI = { KV: 'Kurumlar Vergisi', GV: 'Gelir Vergisi' } as const;
export const TEBLIG49_KAYNAKLARI = ['pdf', 'yuklenen', 'elle'] as const;
/**
 * Has to be kept in step with the list of sources in the same way.
 */
export const TEBLIG49_KAYNAK_ADLARI = {
  pdf: 'Seçilen PDF',
  yuklenen: 'Yüklü beyanname',
  elle: 'Elle giriş',
} as const;

/**
 * Holds only the article number, as text; callers append the paragraph and letter, as in "8" +
 * "/3-a".
 */
export const teblig49Maddeleri = (gv: boolean) => ({ esik: gv ? '4' : '8' });

export interface Kalem {
  /**
   * Group letters followed by a number. The letters decide the group, so an id with new letters
   * belongs to none until kalemlerOf names them. Some ids are also written out elsewhere:
   * degerlendir treats u1 and a4 specially, and the reader's label table refers to items by id.
   */
  id: string;
  /** The return's line code; a dash while it is not known. */
  kod: string;
  ad: string;
  /**
   * More than display text: the reader takes clauses such as "5/1-e" out of it to recognise
   * printed lines, so rewording it can change which item a line is matched to.
   */
  mevzuat: string;
}

/**
 * The order of the entries is the order in which items appear in groups, results and tables. "as
 * const" keeps the entries as three-part tuples, so the parts stay typed as strings when they are
 * taken apart, and the map below gives all of them the dash as line code.
 */
const ITEMS: readonly Kalem[] = (
  [
    ['a1', 'Yurt dışı iştirak kazançları istisnası', 'KVK md. 5/1-b'],
    ['a2', 'Yurt dışı iştirak hissesi satış kazancı istisnası', 'KVK md. 5/1-c'],
    ['a3', 'Emisyon primi kazancı istisnası', 'KVK md. 5/1-ç'],
    ['a4', 'Yatırım fon ve ortaklıklarının portföy işletmeciliği kazancı istisnası', 'KVK md. 5/1-d'],
    [
      'a5',
      'Taşınmaz, iştirak hissesi ve benzeri kıymetlerin satış kazancı istisnası',
      'KVK md. 5/1-e ve geçici md. 16',
    ],
    ['a6', 'Yurt dışı inşaat, onarım, montaj ve teknik hizmetler kazanç istisnası', 'KVK md. 5/1-h'],
    ['a7', 'Sınai mülkiyet haklarında istisna', 'KVK md. 5/B'],
    [
      'a8',
      'Türk Uluslararası Gemi Siciline kayıtlı gemilerin işletilmesi ve devri kazanç istisnası',
      '4490 sayılı Kanun',
    ],
    ['a9', 'Serbest bölgelerde elde edilen kazanç istisnası', '3218 sayılı Kanun'],
    ['a10', 'Teknoloji geliştirme bölgelerinde elde edilen kazanç istisnası', '4691 sayılı Kanun'],
    [
      'a11',
      'Araştırma altyapılarının Ar-Ge ve yenilik faaliyetlerinden elde ettikleri kazanç istisnası',
      '6550 sayılı Kanun',
    ],
    ['b1', 'Ar-Ge indirimi', 'KVK mülga md. 10/1-a'],
    ['b2', 'Ar-Ge ve tasarım indirimleri', '5746 sayılı Kanun'],
    [
      'b3',
      'Yurt dışına verilen yazılım, mühendislik, eğitim ve sağlık hizmetleri kazanç indirimi',
      'KVK md. 10/1-ğ',
    ],
    ['b4', 'Nakdi sermaye artışından kaynaklanan faiz indirimi', 'KVK md. 10/1-ı'],
    ['b5', 'Teknogirişim sermaye desteği indirimi', '5746 sayılı Kanun md. 3/5'],
    ['b6', 'Teknokent sermaye desteği indirimi', '4691 sayılı Kanun geçici md. 4'],
    ['b7', 'Yatırım indirimi istisnası (tevkifata tabi olmayanlar)', 'GVK geçici md. 61'],
    ['d1', 'Diğer indirimler ve istisnalar (zarar olsa dahi indirilecek)', 'Tebliğ md. 8/3-c'],
    ['d2', 'Diğer indirimler (kazancın bulunması halinde indirilecek)', 'Tebliğ md. 8/3-c'],
    [
      'u1',
      'İndirimli kurumlar vergisi oranı (halka arz, ihracat, üretim): yararlanılan vergi indirimi',
      'KVK md. 32/6, 7, 8',
    ],
    ['u2', 'İndirimli kurumlar vergisi (teşvik belgeli yatırımlar)', 'KVK md. 32/A'],
    ['u3', 'Yerel ve küresel asgari tamamlayıcı kurumlar vergisi', 'KVK ek md. 1–13 ve geçici md. 17'],
    ['x1', 'İştirak kazançları istisnası', 'KVK md. 5/1-a'],
    ['x2', 'Bağış ve yardımlar', 'KVK md. 10/1-c ve devamı'],
    ['x3', 'Sponsorluk harcamaları', 'KVK md. 10/1-b'],
    ['x4', 'Risturn istisnası', 'KVK md. 5/1-i'],
    ['x5', 'Girişim sermayesi fonu', 'KVK md. 10/1-g'],
    ['g1', 'Sınai mülkiyet haklarında istisna', 'KVK md. 5/B'],
    ['g2', 'Türk Uluslararası Gemi Siciline kayıtlı gemilerin kazanç istisnası', '4490 sayılı Kanun'],
    ['g3', 'Serbest bölgelerde elde edilen kazanç istisnası', '3218 sayılı Kanun'],
    ['g4', 'Teknoloji geliştirme bölgelerinde elde edilen kazanç istisnası', '4691 sayılı Kanun'],
    ['g5', 'Yurt dışına verilen hizmetlerde kazanç indirimi', 'GVK md. 89/1-13'],
    ['g6', 'Ar-Ge ve tasarım indirimleri', '5746 sayılı Kanun'],
    [
      'g7',
      'Teknogirişim ve teknokent sermaye desteği indirimleri',
      '5746 sayılı Kanun md. 3/5; 4691 sayılı Kanun geçici md. 4',
    ],
    ['g8', 'Yatırım indirimi istisnası', 'GVK geçici md. 61'],
    ['gd1', 'Diğer indirim ve istisnalar', 'Tebliğ md. 4/3-c'],
    ['gu1', 'İndirimli gelir vergisi (teşvik belgeli yatırımlar)', 'KVK md. 32/A'],
  ] as const
).map(([id, ad, mevzuat]) => ({ id, kod: '—', ad, mevzuat }));

/**
 * Looks up a definition by id; an id that isn't defined gives undefined, which toplamFigure skips.
 * Ids must be unique, as a repeated one would replace the earlier entry here while both stayed in
 * ITEMS.
 */
export const KALEM_TANIMI: ReadonlyMap<string, Kalem> = new Map(ITEMS.map((item) => [item.id, item]));

/** The letters of an id name its group. */
const ofGroups = (...letters: string[]) => ITEMS.filter(({ id }) => letters.includes(id.replace(/\d+$/, '')));

/**
 * Splits the items of one tax by the role they play in the evaluation: mustakil and diger are
 * summed against the limits, uygulama is judged item by item, and kapsamDisi is only reported.
 * Letters are compared whole, so 'g' picks g1 to g8 but neither gd1 nor gu1. The corporate tax
 * joins groups a and b into one, and the income tax has nothing out of scope.
 */
export const kalemlerOf = (gv: boolean) =>
  gv
    ? { mustakil: ofGroups('g'), diger: ofGroups('gd'), uygulama: ofGroups('gu'), kapsamDisi: [] }
    : {
        mustakil: ofGroups('a', 'b'),
        diger: ofGroups('d'),
        uygulama: ofGroups('u'),
        kapsamDisi: ofGroups('x'),
      };

/**
 * In the order of ITEMS, a before b for the corporate tax. These ids define the mustakil total
 * that the check rows show, and they come from the same grouping that degerlendir uses.
 */
export const MUSTAKIL_IDLERI = (gv: boolean): string[] => kalemlerOf(gv).mustakil.map(({ id }) => id);
/**
 * Two ids for the corporate tax, d1 and d2, and just gd1 for the income tax.
 */
export const DIGER_IDLERI = (gv: boolean): string[] => kalemlerOf(gv).diger.map(({ id }) => id);

/**
 * Takes the letters of exactly one group: 'gd' is the group gd, not g and d together, and 'ab'
 * would match nothing.
 */
const group = (anahtar: string, letters: string, baslik: string, aciklama: string) => ({
  anahtar,
  baslik,
  aciklama,
  kalemler: ofGroups(letters),
});

/**
 * The sections of the entry form, in display order. For the corporate tax, a and b are separate
 * sections here although kalemlerOf sums them as one group. The section numbers are part of the
 * titles, so inserting or moving a section means renumbering them by hand.
 */
export const kalemGruplari = (gv: boolean) =>
  gv
    ? [
        group(
          'mustakilIstisna',
          'g',
          '1) İstisnalar ve İndirimler — Tebliğ md. 4/2 tablosu',
          'Beyannamede ayrı satırı bulunan istisna ve indirimler (md. 4/3-a ve b).',
        ),
        group(
          'diger',
          'gd',
          '2) “Diğer” satırları — md. 4/3-c',
          'Müstakil satırı bulunmayan istisna ve indirimlerin yazıldığı satırlar.',
        ),
        group(
          'uygulama',
          'gu',
          '3) Uygulamalar — md. 4/3-d',
          'GVK 32/A indirimli gelir vergisi: tutar sınırı olmaksızın tasdik zorunludur.',
        ),
      ]
    : [
        group(
          'mustakilIstisna',
          'a',
          '1) Zarar Olsa Dahi İndirilecek İstisna ve İndirimler — Tebliğ md. 8/2 tablosu',
          'Beyannamenizin bu bölümünde beyan ettiğiniz tutarları ilgili satıra yazın. Beyan etmediğiniz satırları boş bırakın.',
        ),
        group(
          'mustakilIndirim',
          'b',
          '2) Kazancın Bulunması Halinde İndirilecek İstisna ve İndirimler — Tebliğ md. 8/2 tablosu',
          'Tebliğ kapsamındaki müstakil satırlar.',
        ),
        group(
          'diger',
          'd',
          '3) “Diğer” satırları — md. 8/3-c',
          'Beyannamede müstakil satırı bulunmayan istisna ve indirimlerin yazıldığı satırlar (md. 8/3-c).',
        ),
        group(
          'uygulama',
          'u',
          '4) Uygulamalar — md. 8/3-d ve e',
          'İndirimli oran (KVK 32/6-7-8), indirimli kurumlar vergisi (KVK 32/A) ve asgari tamamlayıcı KV.',
        ),
        group(
          'kapsamDisi',
          'x',
          '5) Tebliğ kapsamı DIŞINDAKİ kalemler (bilgi — tasdik doğurmaz)',
          'Bu satırlar beyannamede yer alsa da 49 No.lu Tebliğ’in tasdik listesinde (md. 8/2 tablosu) sayılmadığından tasdik zorunluluğu doğurmaz ve eşik hesabına dahil edilmez. Girerseniz raporda "kapsam dışı" olarak gösterilir.',
        ),
      ];
