// What must hold for each exemption: the wizards ask it, the evaluators weigh it.
import type { KdvWizard } from './vocabulary.ts';

/** Something to be answered with yes or no. */
export interface Question {
  /**
   * Serves as the label of the finished check as well, and judgeBy joins the labels of open
   * conditions with semicolons, so it is a phrase without a full stop.
   */
  label: string;
  basis: string;
  /** The paper that shows it. */
  proof: string;
}

/**
 * messageOf puts `unmet` at the start of a longer message, so it has to be a whole sentence with
 * its own full stop. `proof` is set inside a sentence that brings the full stop along, so it has
 * none and starts in lower case where the word allows.
 */
export interface Condition extends Question {
  /** What follows when it doesn't hold. */
  unmet: string;
}
/**
 * Mapped over a closed set of keys: a key added to a wizard's union without its text in the table
 * fails to compile.
 */
export type Conditions<Key extends string> = Readonly<Record<Key, Condition>>;

/**
 * These keys are also field names of Gecici20Input, which holds one answer under each; renaming
 * one means changing the input too.
 */
export type Gecici20Condition = 'producedInZone' | 'entrepreneurInZone' | 'earningsExemptPeriod';

const GECICI20_BASIS = 'KDVK geçici md. 20/1';

/**
 * The order written here is the order in which proofsOf lists the papers; the checks follow the
 * keys handed to checksOf instead. The answer on the earnings period is overruled by the evaluator
 * once the law's term has ended.
 */
export const GECICI20_CONDITIONS: Conditions<Gecici20Condition> = {
  producedInZone: {
    label: 'Yazılım yalnız teknoloji geliştirme bölgesinde üretildi',
    basis: GECICI20_BASIS,
    proof: 'bölge yönetici şirketinin onayladığı proje ve çalışma kayıtları',
    unmet: 'Bölge dışında üretilen yazılım istisna değildir.',
  },
  entrepreneurInZone: {
    label: 'Satıcı, bölgede faaliyet gösteren girişimci',
    basis: GECICI20_BASIS,
    proof: 'bölge yönetici şirketinin kira sözleşmesi ve girişimci yazısı',
    unmet: 'İstisna yalnız bölgedeki girişimcinin satışına uygulanır.',
  },
  earningsExemptPeriod: {
    label: 'Satış, kazanç istisnasının süresi içinde',
    basis: `${GECICI20_BASIS}; 4691 sayılı Kanun geçici md. 2`,
    proof: 'kazanç istisnasından yararlanıldığını gösteren beyanname',
    unmet: 'Kazancı istisna olmayan dönemin satışında KDV istisnası da yoktur.',
  },
};

/**
 * The recipient's standing isn't among these keys: it has a text of its own in M13_RECIPIENT, so
 * tables typed by this union don't hold it.
 */
export type M13Condition = 'exclusiveUse' | 'isNew' | 'taxOfficeDocument' | 'machineList';

const M13_BASIS = 'KDVK md. 13/m';
/**
 * For the two conditions that rest on a paper, the tax office's document and the approved list,
 * the communiqué is cited beside the article.
 */
const M13_PAPERS = `${M13_BASIS}; KDV Genel Uygulama Tebliği`;

/**
 * Standing outside M13_CONDITIONS, its paper isn't included when proofsOf runs over that table.
 */
export const M13_RECIPIENT: Condition = {
  label: 'Alıcının niteliği',
  basis: M13_BASIS,
  proof: 'bölge, merkez ya da laboratuvar belgesi',
  unmet: 'Alıcı, kanunda sayılan bölge, merkez ve laboratuvarlardan biri değil.',
};

/**
 * Shares basis, proof and consequence with M13_RECIPIENT, so a change there reaches this one too.
 * The label alone differs: it asks whether the recipient's standing is documented.
 */
export const M13_RECIPIENT_PAPER: Condition = { ...M13_RECIPIENT, label: 'Alıcının niteliği belgeli' };

export const M13_CONDITIONS: Conditions<M13Condition> = {
  exclusiveUse: {
    label: 'Makine yalnız Ar-Ge, yenilik ve tasarımda kullanılacak',
    basis: M13_BASIS,
    proof: 'proje kaydı ve makinenin kullanım yeri',
    unmet: 'Başka işte de kullanılacak makine istisna değildir.',
  },
  isNew: {
    label: 'Makine ve teçhizat yeni',
    basis: M13_BASIS,
    proof: 'üretici faturası ya da garanti belgesi',
    unmet: 'Kullanılmış makine istisna değildir.',
  },
  taxOfficeDocument: {
    label: 'Vergi dairesinin istisna belgesi alındı',
    basis: M13_PAPERS,
    proof: 'vergi dairesinin istisna belgesi',
    unmet: 'İstisna belgesi satıcıya verilmeden istisna uygulanmaz.',
  },
  machineList: {
    label: 'Makine onaylı listede',
    basis: M13_PAPERS,
    proof: 'onaylı makine ve teçhizat listesi',
    unmet: 'Listede olmayan makine istisna değildir.',
  },
};

export type D13Condition = 'certificateHolder' | 'withinValidity' | 'inList' | 'realisedAsPlanned';

const D13_BASIS = 'KDVK md. 13/d';

/**
 * Validity runs from the day of issue, not of application: with a certificate applied for on day 1
 * and issued on day 40, a purchase on day 20 falls outside. The last condition has a different
 * consequence from the others: the VAT that wasn't charged is sought from the buyer.
 */
export const D13_CONDITIONS: Conditions<D13Condition> = {
  certificateHolder: {
    label: 'Alıcı, yatırım teşvik belgesinin sahibi',
    basis: D13_BASIS,
    proof: 'yatırım teşvik belgesi',
    unmet: 'Teşvik belgesi olmayan alıcının alımı istisna değildir.',
  },
  withinValidity: {
    label: 'Alım, belgenin verildiği gün ile bitişi arasında',
    basis: D13_BASIS,
    proof: 'belgenin verildiği ve bittiği tarihler (başvuru tarihi değil)',
    unmet: 'Belge verilmeden önceki ve süresi bittikten sonraki alım istisna değildir.',
  },
  inList: {
    label: 'Alınanlar belgenin onaylı listesinde (makine, yazılım, gayri maddi hak)',
    basis: D13_BASIS,
    proof: 'belge eki onaylı makine, yazılım ve gayri maddi hak listesi',
    unmet: 'Belge listesinde olmayan alım istisna değildir.',
  },
  realisedAsPlanned: {
    label: 'Yatırım, belgede öngörüldüğü gibi yürüyor',
    basis: D13_BASIS,
    proof: 'yatırımın ilerleme ve tamamlama kayıtları',
    unmet: 'Öngörüldüğü gibi gerçekleşmeyen yatırımda alınmayan KDV alıcıdan aranır.',
  },
};

export type ExportCondition = 'foreignCustomer' | 'benefitAbroad';

const EXPORT_BASIS = 'KDVK md. 12/2';

/**
 * Customer and place of use are separate questions: a service invoiced to a foreign customer but
 * used in Türkiye meets the first and fails the second.
 */
export const EXPORT_CONDITIONS: Conditions<ExportCondition> = {
  foreignCustomer: {
    label: 'Hizmet yurt dışındaki müşteri için yapıldı',
    basis: EXPORT_BASIS,
    proof: 'sözleşme ve yurt dışındaki müşteri adına fatura',
    unmet: 'Türkiye’deki müşteriye verilen hizmet ihracat değildir.',
  },
  benefitAbroad: {
    label: 'Hizmetten yurt dışında yararlanılıyor',
    basis: EXPORT_BASIS,
    proof: 'hizmetin nerede kullanıldığını gösteren sözleşme ve teslim kayıtları',
    unmet: 'Türkiye’de yararlanılan hizmet ihracat değildir.',
  },
};

export type ImportCondition = 'recipientQualifies' | 'exclusiveUse' | 'certificateCovers';

/**
 * Two exemptions share this table: the first two conditions cite 13/m, the last one 13/d. The
 * texts are written out anew, so a change in the tables for those articles doesn't carry over;
 * exclusiveUse, for one, names other papers here.
 */
export const IMPORT_CONDITIONS: Conditions<ImportCondition> = {
  recipientQualifies: {
    label: 'İthalatçı; teknoloji bölgesi, Ar-Ge / tasarım merkezi ya da araştırma laboratuvarında',
    basis: 'KDVK md. 16/1-a ve 13/m',
    proof: 'bölge, merkez ya da laboratuvar belgesi',
    unmet: 'İthalatçı, kanunda sayılan bölge, merkez ve laboratuvarlardan birinde değil.',
  },
  exclusiveUse: {
    label: 'Makine yalnız Ar-Ge, yenilik ve tasarımda kullanılacak',
    basis: 'KDVK md. 16/1-a ve 13/m',
    proof: 'vergi dairesinin istisna belgesi ve onaylı makine listesi',
    unmet: 'Başka işte de kullanılacak makine istisna değildir.',
  },
  certificateCovers: {
    label: 'Eşya, yatırım teşvik belgesinin listesinde',
    basis: 'KDVK md. 16/1-a ve 13/d',
    proof: 'yatırım teşvik belgesi ve ithal makine listesi',
    unmet: 'Belge listesinde olmayan eşya istisna değildir.',
  },
};

/** Only the refund depends on it: either exemption frees the sale from VAT. */
export const EXPORT_OVERLAP: Question = {
  label: 'Aynı satış teknokent yazılım istisnasına da giriyor',
  basis: 'KDVK geçici md. 20/1 ve md. 11/1-a; KDV Genel Uygulama Tebliği II/G-2',
  proof: 'bölge yönetici şirketinin girişimci yazısı',
};

/** Only the deduction depends on it. */
export const IMPORT_DEDUCTION: Question = {
  label: 'Gümrükte ödenen KDV indirilebilir',
  basis: 'KDVK md. 29/1-b ve 30',
  proof: 'eşyanın kullanılacağı işin KDV durumu',
};

/** What each wizard asks, by the field of its input. */
export const KDV_QUESTIONS: Readonly<Record<KdvWizard, Readonly<Record<string, Question>>>> = {
  gecici20: GECICI20_CONDITIONS,
  m13: { recipientDocumentKnown: M13_RECIPIENT_PAPER, ...M13_CONDITIONS },
  d13: D13_CONDITIONS,
  hizmet_ihracati: { ...EXPORT_CONDITIONS, alsoGecici20: EXPORT_OVERLAP },
  ithalat: { ...IMPORT_CONDITIONS, deductionRight: IMPORT_DEDUCTION },
};
