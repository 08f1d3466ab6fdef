/*
 * Describes how far a customs file has come and what its reader should do next. stagesOf builds
 * the stages from the file data, the document check and the item results; nextActionsOf then reads
 * those finished stages, so it must run after it. A stage is 'tamam' when done, and otherwise
 * 'eksik' or 'bekliyor', a difference that decides whether it calls for an action.
 */
import {
  type DocumentCheck,
  type ItemResult,
  STAGE_LABELS,
  type Stage,
  type StageKey,
  type StageState,
} from './evaluation.ts';
import type { GumrukFileData, GumrukItemData } from './file-data.ts';
import { pathwayBasisOf } from './vocabulary.ts';

const stage = (key: StageKey, state: StageState, detail: string): Stage => ({
  key,
  label: STAGE_LABELS[key],
  state,
  detail,
});

/** A stage of two outcomes, each with its words. */
const either = (key: StageKey, done: boolean, otherwise: StageState, whenDone: string, whenNot: string) =>
  stage(key, done ? 'tamam' : otherwise, done ? whenDone : whenNot);

/**
 * The fields are the stage, the test for one item, the words when all items pass, and the words
 * when at least one fails.
 */
type ItemTest = readonly [
  key: StageKey,
  passes: (item: GumrukItemData) => boolean,
  whenAll: string,
  whenSome: string,
];

/**
 * The order here is the order of these stages and thus of their actions. The 'deger' test asks
 * whether a quantity and value are present; a Decimal is an object, so an entered zero passes.
 */
const ITEM_TESTS: readonly ItemTest[] = [
  [
    'gtip',
    ({ gtip }) => Boolean(gtip?.trim()),
    'Tüm kalemlerde GTİP girildi (kullanıcı girişi, program tahmin etmez).',
    'GTİP girilmemiş kalem var; program GTİP tahmin etmez.',
  ],
  [
    'deger',
    ({ approvedQty, approvedValue, currency }) => Boolean(approvedQty && approvedValue && currency),
    'Miktar, değer ve para birimi girildi.',
    'Miktar, değer ya da para birimi eksik kalem var.',
  ],
  [
    'amac',
    ({ purpose }) => Boolean(purpose?.trim()),
    'Tüm kalemlerin kullanım amacı yazıldı.',
    'Kullanım amacı yazılmamış kalem var.',
  ],
  [
    'izin',
    ({ permit }) => permit !== 'bilinmiyor' && permit !== 'gerekli_alinmadi',
    'İzin / uygunluk durumu belli.',
    'İzin / uygunluk gerekli ama alınmamış ya da bilinmeyen kalem var.',
  ],
];

function itemStages(items: readonly GumrukItemData[]): Stage[] {
  // An empty list is handled apart because every() is true for it and would mark all these stages
  // as done.
  return ITEM_TESTS.map(([key, passes, whenAll, whenSome]) =>
    items.length
      ? either(key, items.every(passes), 'eksik', whenAll, whenSome)
      : stage(key, 'bekliyor', 'Önce eşya / makine listesini girin.'),
  );
}

function usageStage(results: readonly ItemResult[]): Stage {
  if (!results.some(({ importedQty }) => importedQty.greaterThan(0)))
    return stage('kullanim', 'bekliyor', 'İthalat yapılmadı.');
  // A negative unaccountedQty counts as tracked here; that excess is told by the item warnings
  // instead.
  return either(
    'kullanim',
    !results.some(({ unaccountedQty }) => unaccountedQty.greaterThan(0)),
    'eksik',
    'İthal edilen miktarların tamamı kullanım, iade ya da amaç dışı olayıyla izlendi.',
    'İthal edilip kullanımı kaydedilmemiş miktar var.',
  );
}

function documentStage({ state, messages }: DocumentCheck): Stage {
  const detail = messages[0] ?? 'Muafiyet belgesi kayıtlı ve süresi içinde.';
  // The detail is the same for both outcomes since the first message of the check already explains
  // the state. A document not yet entered is waiting, while one with any other problem is
  // incomplete.
  return either('belge', state === 'gecerli', state === 'belge_yok' ? 'bekliyor' : 'eksik', detail, detail);
}

/** The road of a file, from its project to its closing. */
export function stagesOf(
  { pathway, hasProject, closed, items, lines }: GumrukFileData,
  document: DocumentCheck,
  results: readonly ItemResult[],
): Stage[] {
  // nextActionsOf keeps this order, so moving a stage also moves its advice.
  return [
    either(
      'proje',
      hasProject,
      'eksik',
      `Yol: ${pathwayBasisOf(pathway)}.`,
      'Dosya bir projeye bağlı değil; muafiyet projeye ilişkin araştırma kullanımına dayanır.',
    ),
    either(
      'liste',
      items.length > 0,
      'eksik',
      `${items.length} kalem kayıtlı.`,
      'Eşya / makine listesi boş.',
    ),
    ...itemStages(items),
    documentStage(document),
    either(
      'beyanname',
      lines.length > 0,
      'bekliyor',
      `${lines.length} beyanname kalemi kayıtlı.`,
      'Henüz ithalat beyannamesi kaydı yok.',
    ),
    usageStage(results),
    either(
      'kapatma',
      closed,
      'bekliyor',
      'Dosya kapatıldı.',
      'Bakiye tükenince ya da süre dolunca dosya kapatılır.',
    ),
  ];
}

/**
 * Stages without an entry yield undefined, which nextActionsOf filters out. 'belge' is absent
 * because its advice depends on the document state, and 'beyanname' has a condition of its own
 * there.
 */
const OPEN_STAGE_ACTIONS: Readonly<Partial<Record<StageKey, string>>> = {
  proje: 'Dosyayı bir destek projesine bağlayın.',
  liste: 'Belgedeki eşya ve makineleri ekleyin.',
  gtip: 'Kalemlerin GTİP kodlarını girin.',
  deger: 'Kalemlerin onaylı miktarını, değerini ve para birimini girin.',
  amac: 'Kalemlerin araştırmadaki kullanım amacını yazın.',
  izin: 'Kalemlerin izin ve uygunluk durumunu netleştirin.',
  kullanim: 'İthal edilen eşyanın kullanımını, iadesini ya da ihracını kaydedin.',
};

/**
 * A valid document has no entry and so asks for nothing.
 */
const DOCUMENT_ACTIONS: Readonly<Partial<Record<DocumentCheck['state'], string>>> = {
  belge_yok: 'Muafiyet belgesini türü, numarası ve tarihleriyle dosyaya kaydedin.',
  eksik_bilgi: 'Muafiyet belgesinin eksik bilgilerini tamamlayın.',
  suresi_doldu: 'Yeni ithalat yapacaksanız belgenin süresini uzatın ya da yeni belge alıp ayrı dosya açın.',
  dogrulanmali: 'Belge türünü Tek Pencere belge listesinden doğrulayıp dosyada işaretleyin.',
};

/** Everything that the document allows was imported, or its item was closed before. */
export const isUsedUp = ({ events, today }: GumrukFileData, results: readonly ItemResult[]): boolean =>
  results.length > 0 &&
  results.every(
    ({ id, balanceQty }) =>
      balanceQty?.isZero() ||
      events.some(({ itemId, kind, date }) => itemId === id && kind === 'kapanis' && date <= today),
  );

/** What to do next on a file, the most pressing first. */
export function nextActionsOf(
  data: GumrukFileData,
  stages: readonly Stage[],
  document: DocumentCheck,
  results: readonly ItemResult[],
): string[] {
  const stateOf = (wanted: StageKey) => stages.find(({ key }) => key === wanted)?.state;
  if (stateOf('kapatma') === 'tamam') return [];
  const actions = [
    results.some(({ offPurposeQty }) => offPurposeQty.greaterThan(0)) &&
      'Amaç dışı kullanılan eşyanın vergisini mali müşavirle değerlendirin.',
    ...stages.map(({ key, state }) => {
      // Chosen by document state, not stage state: with no document the stage is 'bekliyor', and
      // the test below would drop the advice to register one.
      if (key === 'belge') return DOCUMENT_ACTIONS[document.state];
      // Waiting stages stay silent. With an empty item list, 'liste' is 'eksik' and the four item
      // stages are 'bekliyor', so the reader is told to add items and not also to fill in their
      // details.
      return state === 'eksik' && OPEN_STAGE_ACTIONS[key];
    }),
    document.state === 'gecerli' &&
      stateOf('beyanname') === 'bekliyor' &&
      'İthalat yapıldığında beyannameyi kalemleriyle kaydedin.',
  ].filter((action) => typeof action === 'string');
  // Closing is suggested when nothing else is left to do. In isUsedUp a null or negative balance
  // doesn't count as used up; such an item needs a 'kapanis' event dated today or earlier.
  if (!actions.length && isUsedUp(data, results))
    actions.push('Belgeyle başka ithalat beklenmiyor; dosyayı kapatın.');
  return actions;
}
