// The words of customs exemption files, and what the laws say of them.
import { ISTISNA_ERISIM_TARIHI, ISTISNA_KATALOG_SURUMU } from '../catalogue.ts';

/**
 * The literal tuple is the source of GumrukPathway. A code added here makes the Record tables
 * keyed by it fail to compile until they have an entry for it.
 */
export const GUMRUK_PATHWAYS = ['5746_3_8', '4691_ek2'] as const;
export type GumrukPathway = (typeof GUMRUK_PATHWAYS)[number];

export const GUMRUK_PATHWAY_LABELS: Readonly<Record<GumrukPathway, string>> = {
  '5746_3_8': 'Ar-Ge ve tasarım projesi (5746 md. 3/8)',
  '4691_ek2': 'Teknoloji geliştirme bölgesi projesi (4691 ek md. 2)',
};

/**
 * Shown in the 'proje' stage and as the basis of duty and fund. The texts carry no closing full
 * stop because stagesOf adds one.
 */
export const GUMRUK_PATHWAY_BASIS: Readonly<Record<GumrukPathway, string>> = {
  '5746_3_8':
    '5746 sayılı Kanun md. 3/8: Ar-Ge, yenilik ve tasarım projelerinin araştırmalarında kullanılmak üzere ithal edilen eşya gümrük vergisinden ve her türlü fondan müstesnadır',
  '4691_ek2':
    '4691 sayılı Kanun ek md. 2: bölgede yürütülen yazılım, Ar-Ge, yenilik ve tasarım projelerinin araştırmalarında kullanılmak üzere ithal edilen eşya gümrük vergisinden ve her türlü fondan müstesnadır',
};
export const pathwayBasisOf = (pathway: GumrukPathway): string => GUMRUK_PATHWAY_BASIS[pathway];

/** `dogrulanmali` types have to be looked up in the official list before they are used. */
export type DocTypeValidity = 'dogrulanmali' | 'dogrulandi';

/**
 * A kind of exemption document that a file can name, with the pathways it serves and where and
 * when its details were looked up.
 */
export interface GumrukDocType {
  code: string;
  label: string;
  pathways: readonly GumrukPathway[];
  validity: DocTypeValidity;
  source: string;
  asOf: string;
  version: string;
}

/**
 * Sets validity to 'dogrulanmali' for each type, so being in the list doesn't make a type
 * verified. The date and version come from the shared catalogue and are the same for all of them.
 */
const docType = (
  code: string,
  label: string,
  pathways: readonly GumrukPathway[],
  source: string,
): GumrukDocType => ({
  code,
  label,
  pathways,
  validity: 'dogrulanmali',
  source,
  asOf: ISTISNA_ERISIM_TARIHI.value,
  version: ISTISNA_KATALOG_SURUMU,
});

/**
 * The first two types belong to one pathway each; the last takes the whole pathway list and would
 * also cover a pathway added there.
 */
export const GUMRUK_DOC_TYPES: readonly GumrukDocType[] = [
  docType(
    'arge_muafiyet_yazisi',
    'Ar-Ge ve tasarım projesi muafiyet yazısı',
    ['5746_3_8'],
    '5746 sayılı Kanun md. 3/8 ve uygulama yönetmeliği',
  ),
  docType(
    'tgb_muafiyet_yazisi',
    'Bölge projesi muafiyet yazısı',
    ['4691_ek2'],
    '4691 sayılı Kanun ek md. 2 ve uygulama yönetmeliği',
  ),
  docType(
    'tek_pencere_belgesi',
    'Tek Pencere üzerinden alınan muafiyet belgesi',
    GUMRUK_PATHWAYS,
    'Gümrük idaresinin Tek Pencere belge listesi',
  ),
];

/**
 * judgeTaxes returns its results in this order. A new kind also needs a label and an entry in
 * GUMRUK_TAX_BASIS.
 */
export const GUMRUK_TAX_KINDS = ['gumruk_vergisi', 'fon', 'kdv', 'otv', 'ilave_vergi', 'diger'] as const;
export type GumrukTaxKind = (typeof GUMRUK_TAX_KINDS)[number];

/**
 * Short keys for the same taxes, tied to the kinds by GUMRUK_TAX_FIELD, whose satisfies clause
 * demands a kind for each key. 'otv' is spelled alike in both lists.
 */
export const GUMRUK_TAX_KEYS = ['duty', 'fund', 'vat', 'otv', 'levy', 'other'] as const;
export type GumrukTaxKey = (typeof GUMRUK_TAX_KEYS)[number];

/** The kind of each tax of a declaration line. */
export const GUMRUK_TAX_FIELD = {
  duty: 'gumruk_vergisi',
  fund: 'fon',
  vat: 'kdv',
  otv: 'otv',
  levy: 'ilave_vergi',
  other: 'diger',
} as const satisfies Record<GumrukTaxKey, GumrukTaxKind>;

export const GUMRUK_TAX_LABELS: Readonly<Record<GumrukTaxKind, string>> = {
  gumruk_vergisi: 'Gümrük vergisi',
  fon: 'Fon kesintileri (KKDF vb.)',
  kdv: 'KDV',
  otv: 'ÖTV',
  ilave_vergi: 'İlave gümrük vergisi',
  diger: 'Diğer vergi ve paylar',
};

interface TaxBasis {
  /**
   * One text when the basis is the same everywhere, or a text per pathway, from which taxOf picks
   * by the pathway of the file.
   */
  basis: string | Readonly<Record<GumrukPathway, string>>;
  /**
   * Decides how doubtOf treats an amount marked exempt: 'muafiyet_metinde' leads to the checks of
   * document and day, while the other two values are a doubt in themselves.
   */
  exemption: 'muafiyet_metinde' | 'muaf_degil' | 'dogrulanmali';
  /**
   * Becomes the first note of the tax result, even when the file has no declaration lines.
   */
  note: string;
}

/**
 * Changing an exemption value here changes which amounts can be confirmed as exempt. Duty and fund
 * are the two kinds that can be, and they share the pathway texts as their basis.
 */
export const GUMRUK_TAX_BASIS: Readonly<Record<GumrukTaxKind, TaxBasis>> = {
  gumruk_vergisi: {
    basis: GUMRUK_PATHWAY_BASIS,
    exemption: 'muafiyet_metinde',
    note: 'Gümrük vergisi istisnanın metninde sayılır.',
  },
  fon: {
    basis: GUMRUK_PATHWAY_BASIS,
    exemption: 'muafiyet_metinde',
    note: 'Her türlü fon istisnanın metninde sayılır.',
  },
  kdv: {
    basis: '3065 sayılı KDV Kanunu; gümrük istisnasının metninde KDV yoktur',
    exemption: 'dogrulanmali',
    note: 'İthalde KDV istisnası ayrı koşullara bağlıdır; KDV İstisna Sihirbazları ekranında değerlendirin.',
  },
  otv: {
    basis: '4760 sayılı ÖTV Kanunu; gümrük istisnasının metninde ÖTV yoktur',
    exemption: 'muaf_degil',
    note: 'ÖTV bu istisnanın dışındadır.',
  },
  ilave_vergi: {
    basis: 'İlave gümrük vergisine ilişkin kararlar',
    exemption: 'dogrulanmali',
    note: 'İlave gümrük vergisinin istisnaya girip girmediğini yürürlükteki karardan doğrulayın.',
  },
  diger: {
    basis: 'Vergi ya da payın kendi mevzuatı',
    exemption: 'muaf_degil',
    note: 'Diğer vergi ve paylar istisnanın metninde sayılmaz.',
  },
};

interface ApproverRole {
  code: string;
  label: string;
  /**
   * The type allows this single value, so a role can't be entered as confirmed.
   */
  status: 'dogrulanmali';
  note: string;
}

const role = (code: string, label: string, note: string): ApproverRole => ({
  code,
  label,
  status: 'dogrulanmali',
  note,
});
/**
 * This role and the next are the same objects in both pathway lists, so an edit to their text
 * shows in both.
 */
const MINISTRY = role(
  'sanayi_bakanligi',
  'Sanayi ve Teknoloji Bakanlığı',
  'Yetkili birimi güncel yönetmelikten doğrulayın.',
);
const CUSTOMS = role(
  'gumruk_idaresi',
  'Gümrük idaresi',
  'Muafiyeti beyannamenin tescilinde uygular; istediği belgeleri önceden sorun.',
);

/**
 * The lists differ in the body that judges whether goods suit the project: the supporting
 * institution on one pathway, the managing company of the zone on the other.
 */
export const GUMRUK_APPROVER_ROLES: Readonly<Record<GumrukPathway, readonly ApproverRole[]>> = {
  '5746_3_8': [
    MINISTRY,
    role(
      'destekleyen_kurum',
      'Projeyi destekleyen kamu kurumu',
      'Desteklenen projelerde eşyanın projeye uygunluğunu onaylar; yetkisini güncel yönetmelikten doğrulayın.',
    ),
    CUSTOMS,
  ],
  '4691_ek2': [
    role(
      'yonetici_sirket',
      'Bölgenin yönetici şirketi',
      'Eşyanın bölgedeki projeye uygunluğunu onaylar; yetkisini güncel yönetmelikten doğrulayın.',
    ),
    MINISTRY,
    CUSTOMS,
  ],
};

/** A closed or cancelled file takes no further records. */
export const GUMRUK_FILE_STATUS_LABELS = {
  hazirlaniyor: 'Hazırlanıyor',
  acik: 'İthalata açık',
  kapandi: 'Kapandı',
  iptal: 'İptal edildi',
} as const;
export type GumrukFileStatus = keyof typeof GUMRUK_FILE_STATUS_LABELS;
/**
 * gumrukNotes adds nothing for files in these states.
 */
export const GUMRUK_ENDED_STATUSES: readonly GumrukFileStatus[] = ['kapandi', 'iptal'];

export const GUMRUK_APPROVAL_LABELS = {
  basvurulmadi: 'Başvurulmadı',
  incelemede: 'İncelemede',
  onaylandi: 'Onaylandı',
  reddedildi: 'Reddedildi',
} as const;
export type GumrukApprovalStage = keyof typeof GUMRUK_APPROVAL_LABELS;

/**
 * In the 'izin' stage 'bilinmiyor' and 'gerekli_alinmadi' hold an item back; the other two pass.
 */
export const GUMRUK_PERMIT_LABELS = {
  bilinmiyor: 'Bilinmiyor',
  gerekli_degil: 'Gerekli değil',
  gerekli_alindi: 'Gerekli, alındı',
  gerekli_alinmadi: 'Gerekli, alınmadı',
} as const;
export type GumrukPermit = keyof typeof GUMRUK_PERMIT_LABELS;

/**
 * The quantity of a 'revizyon' replaces the approved one and isn't added to it: with 10 approved,
 * a revision of 15 and 12 imported, the balance is 3. A 'kapanis' makes its item count as used up
 * whatever its balance.
 */
export const GUMRUK_USAGE_LABELS = {
  kullanimda: 'Kullanıma alındı',
  amac_disi: 'Amaç dışı kullanım / devir',
  iade_ihrac: 'İade / ihraç',
  revizyon: 'Belge revizyonu (yeni onaylı miktar)',
  kapanis: 'Kalem kapanışı',
} as const;
export type GumrukEventKind = keyof typeof GUMRUK_USAGE_LABELS;

/** What becomes of goods; the kinds of one group together no more than was imported. What is in use may still leave. */
export const GUMRUK_TRACKED_KINDS: readonly { kinds: readonly GumrukEventKind[]; label: string }[] = [
  { kinds: ['kullanimda'], label: 'Kullanıma alınan miktar' },
  { kinds: ['amac_disi', 'iade_ihrac'], label: 'Amaç dışı kullanım, devir ve iade / ihraç toplamı' },
];
