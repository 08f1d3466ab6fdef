/*
 * Lists the supports that a certificate may carry, each with its legal basis, its explanation and
 * the tag of the spendings it rests on. The union of codes, the list of codes and the lookup map
 * are all derived from the one array, so a new entry reaches all three. The tags matter beyond
 * display: two supports are found to share a spending when it carries the tags of both.
 */
import { DECISION_BASIS } from '../definitions.ts';
import type { SpendingTag } from '../records.ts';

/**
 * Checked with `satisfies`, so the entries keep their literal codes while a missing field is still
 * an error.
 */
interface SupportTypeDefinition {
  /**
   * Must be unique, because the map is keyed by it and a later duplicate would replace the earlier
   * entry.
   */
  code: string;
  name: string;
  basis: string;
  meaning: string;
  /**
   * Text for the reader, not a rule to calculate with: no end date follows from it.
   */
  periodLimitNote: string;
  /** None for a support that doesn't rest on spendings. */
  spendingTag: SpendingTag | null;
}

/**
 * `article('15')` gives the name of the decision followed by "md. 15". Bases in other laws are
 * written out in their entries instead.
 */
const article = (no: string) => `${DECISION_BASIS} md. ${no}`;

/** The supports that a certificate may carry. */
export const SUPPORT_TYPE_DEFINITIONS = [
  {
    code: 'kdv_istisnasi',
    name: 'KDV istisnası',
    basis: '3065 sayılı KDV Kanunu md. 13/d',
    meaning: 'Belge kapsamındaki makine ve teçhizat KDV ödenmeden alınır.',
    periodLimitNote: 'Belge süresi içindeki teslim ve ithalat için geçerlidir.',
    spendingTag: 'kdv',
  },
  {
    code: 'gumruk_muafiyeti',
    name: 'Gümrük vergisi muafiyeti',
    basis: DECISION_BASIS,
    meaning: 'Belge kapsamındaki makine ve teçhizat gümrük vergisi ödenmeden ithal edilir.',
    periodLimitNote: 'Belge süresi içindeki ithalat için geçerlidir.',
    spendingTag: 'gumruk',
  },
  {
    code: 'vergi_indirimi',
    name: 'Vergi indirimi (indirimli kurumlar vergisi)',
    basis: `${article('20')}; 5520 sayılı KVK md. 32/A`,
    meaning: 'Kurumlar vergisi, yatırıma katkı tutarına ulaşılana kadar indirimli oranla ödenir.',
    periodLimitNote: 'Yeni rejimde en çok Parametreler defterindeki dönem sayısı kadar kullanılır.',
    spendingTag: 'vergi',
  },
  {
    code: 'faiz_destegi',
    name: 'Faiz / kâr payı desteği',
    basis: article('15'),
    meaning: 'Yatırım kredisinin faizinin ya da kâr payının bir kısmı karşılanır.',
    periodLimitNote: 'Süresi sınırlıdır; makine desteğiyle birlikte alınamaz.',
    spendingTag: 'faiz',
  },
  {
    code: 'makine_destegi',
    name: 'Makine desteği',
    basis: article('16'),
    meaning: 'Uygun görülen makinelerin bedelinin bir kısmı karşılanır.',
    periodLimitNote: 'Faiz / kâr payı desteğiyle birlikte alınamaz.',
    spendingTag: 'makine',
  },
  {
    code: 'sgk_isveren',
    name: 'SGK işveren hissesi desteği',
    basis: article('18'),
    meaning: 'Yatırımla sağlanan ek istihdamın işveren primi karşılanır.',
    periodLimitNote: 'Süresi bölgeye ve programa göre değişir; Parametreler defterindedir.',
    spendingTag: null,
  },
  {
    code: 'sgk_isci',
    name: 'SGK işçi hissesi desteği (6. bölge)',
    basis: article('19'),
    meaning: '6. bölgede yatırımla sağlanan ek istihdamın işçi primi karşılanır.',
    periodLimitNote: 'Süresi Parametreler defterindedir.',
    spendingTag: null,
  },
  {
    code: 'gelir_stopaji',
    name: 'Gelir vergisi stopajı desteği (6. bölge)',
    basis: '193 sayılı GVK geçici md. 80',
    meaning: '6. bölgede yatırımla sağlanan ek istihdamın asgari ücrete düşen stopajı terkin edilir.',
    periodLimitNote: 'Süresini güncel mevzuattan doğrulayın.',
    spendingTag: null,
  },
] as const satisfies readonly SupportTypeDefinition[];
/**
 * The literal codes survive through `as const`; a code that isn't in the array is refused at
 * compile time.
 */
export type SupportType = (typeof SUPPORT_TYPE_DEFINITIONS)[number]['code'];
/**
 * Keeps the order of the definitions.
 */
export const SUPPORT_TYPES = SUPPORT_TYPE_DEFINITIONS.map(({ code }) => code);

/**
 * Keyed by plain `string`, so a code from outside can be looked up without a cast. An unknown one
 * gives undefined, which callers have to handle.
 */
export const SUPPORT_TYPE_BY_CODE: ReadonlyMap<string, SupportTypeDefinition> = new Map(
  SUPPORT_TYPE_DEFINITIONS.map((definition) => [definition.code, definition]),
);
