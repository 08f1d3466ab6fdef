// What a file says of itself, and what to do about it: for the evaluation above the screen and for the report.
import type { DdIslem, DosyaDurumu } from '#shared/contracts/tesvik/doviz/file-state.ts';
import { DD_ISLEM_TURU_ADLARI, isYuruyenIslem } from '#shared/parametre/doviz/islem-turleri.ts';
import { adimOlustur, hedef, maddeOlustur } from '#shared/rapor/degerlendirme/items.ts';
import {
  type AttentionItem,
  FINANS,
  type GuidanceStep,
  MALI_MUSAVIR,
} from '#shared/rapor/degerlendirme/summary.ts';
import { DD_LIMIT_TURU_ADLARI } from '#shared/tesvik/doviz/limit.ts';
import { DD_SEKME_ADLARI, type DdSekme, DOVIZ_DONUSUM_ROUTE } from '#shared/tesvik/doviz/yerler.ts';
import { formatDate } from '#shared/text/dates.ts';
import { formatMoneyMinor } from '#shared/text/display.ts';

/**
 * Shared by the warning about unverified parameters and the step for missing ones.
 */
const PARAMETERS = '/uyum/yasal-parametreler';

/**
 * Carries the file's id along with the tab, so that the link opens this file and not just the
 * page.
 */
const tab = ({ file }: DosyaDurumu, sekme: DdSekme) =>
  hedef(DOVIZ_DONUSUM_ROUTE, {
    parametreler: { sekme, dosya: file.id },
    referans: DD_SEKME_ADLARI[sekme],
  });

/**
 * Lower-cased by Turkish rules, where "I" becomes "ı" and "İ" becomes "i"; the default rules would
 * garble such a label. The result stands at the head of a message, before a colon.
 */
const saleName = ({ kind, saleDate }: DdIslem) =>
  `${formatDate(saleDate)} ${DD_ISLEM_TURU_ADLARI[kind].toLocaleLowerCase('tr')} satışı`;

/** Realised while a rate was lacking: what is entered later changes nothing of it. */
export const isFrozenUnknown = ({ calculationFrozen, calculation }: DdIslem): boolean =>
  calculationFrozen && calculation.request.netSupport.value === null;
/**
 * Begins in lower case because attentionOf puts it after the sale's name and a colon. The detour
 * through cancelling is needed because the calculation stays frozen while the sale counts as
 * realised.
 */
export const FROZEN_UNKNOWN =
  'destek bilinmeden gerçekleşti olarak kaydedilmiş. Eksik değeri parametrelere girin, satışı iptal edip hazırlığa döndürün ve yeniden gerçekleşti olarak kaydedin.';

/**
 * The same test as for missingParameters in the counts of durumSteps, so a change to one belongs
 * in the other too. The rows are needed here for their names and codes.
 */
const missingParameters = ({ parameterStatus }: DosyaDurumu) =>
  parameterStatus.filter(({ needed, durum }) => needed && durum === 'yok');

/**
 * Turns a computed state into warnings and reads nothing from the database. If durumSteps was
 * given a page, transactions holds just the sales of that page, so warnings about single sales
 * cover only those, while the counts cover all of them.
 */
export function attentionOf(state: DosyaDurumu): AttentionItem[] {
  const { position, transactions, limits, counts } = state;
  // Most warnings about sales concern running ones. The check for refunds below starts from all
  // transactions again and tests state and status itself.
  const sales = transactions.filter((sale) => isYuruyenIslem(sale.state));
  // Warns about a lacking and an outdated confirmation. Any other value, such as the one for a
  // ledger that names no term, raises nothing.
  const unconfirmed = limits.filter(
    ({ confirmationFreshness: fresh }) => fresh === 'yok' || fresh === 'eski',
  );
  // The order of the blocks is the order of the list, with "yuksek" items ahead of "orta" ones;
  // nothing sorts them afterwards. A sale can appear in several blocks. For a refunded sale,
  // 50,000 kuruş received and 20,000 paid back leaves a warning over 30,000 kuruş; once both are
  // equal it disappears. Only the reasons from the position are marked as mandatory.
  return [
    ...position.reasons.map((reason) =>
      maddeOlustur('yuksek', reason, { hedef: tab(state, 'pozisyon'), zorunlu: true }),
    ),
    ...sales.flatMap((sale) =>
      sale.calculation.conditionViolations.map((violation) =>
        maddeOlustur('yuksek', `${saleName(sale)}: ${violation}`, { hedef: tab(state, 'gecmis') }),
      ),
    ),
    ...sales.flatMap((sale) =>
      sale.outdated
        ? maddeOlustur('yuksek', `${saleName(sale)}: ${sale.outdated}`, { hedef: tab(state, 'gecmis') })
        : [],
    ),
    ...sales
      .filter(isFrozenUnknown)
      .map((sale) =>
        maddeOlustur('yuksek', `${saleName(sale)}: ${FROZEN_UNKNOWN}`, { hedef: tab(state, 'gecmis') }),
      ),
    ...sales
      .filter(({ overdueDocuments }) => overdueDocuments > 0)
      .map((sale) =>
        maddeOlustur('yuksek', `${saleName(sale)}: ${sale.overdueDocuments} belgenin son günü geçti.`, {
          hedef: tab(state, 'basvuru'),
        }),
      ),
    ...sales
      .filter(({ payment }) => payment.overdue)
      .map((sale) =>
        maddeOlustur('yuksek', `${saleName(sale)}: destek ödemesi süresinde kaydedilmedi.`, {
          hedef: tab(state, 'gecmis'),
        }),
      ),
    ...transactions
      .filter(
        (sale) =>
          sale.state === 'iade' &&
          sale.status === 'aktif' &&
          sale.paidSupportMinor > sale.refundedSupportMinor,
      )
      .map((sale) =>
        maddeOlustur(
          'yuksek',
          `${saleName(sale)} iade edildi; alınan ${formatMoneyMinor(sale.paidSupportMinor - sale.refundedSupportMinor)} desteğin geri ödemesi kaydedilmedi.`,
          { hedef: tab(state, 'gecmis') },
        ),
      ),
    ...unconfirmed.map(({ limitType, confirmationFreshness }) =>
      maddeOlustur(
        'orta',
        `${DD_LIMIT_TURU_ADLARI[limitType]}: ${confirmationFreshness === 'yok' ? 'banka teyidi girilmemiş' : 'banka teyidi güncel değil'}.`,
        { hedef: tab(state, 'genel') },
      ),
    ),
    ...(counts.unverifiedParameters
      ? [
          maddeOlustur(
            'orta',
            `${counts.unverifiedParameters} parametre henüz onaylanmadı; hesaplar tahmini sayılır.`,
            {
              hedef: hedef(PARAMETERS, {
                parametreler: { kategori: 'doviz_donusum' },
                referans: 'Parametreler',
              }),
            },
          ),
        ]
      : []),
  ];
}

/**
 * Lists what to do next, in the order of the work: parameters, position, limits, papers, payments
 * and then the application. Several steps can hold at once, and a file with nothing left to do
 * gets an empty list.
 */
export function stepsOf(state: DosyaDurumu): GuidanceStep[] {
  const { position, limits, counts, transactions } = state;
  // Guards the last step, since there is nothing to hand to the bank without a sale in
  // preparation.
  const isPrepared = transactions.some((sale) => sale.state === 'hazirlik');
  const missing = missingParameters(state);
  // One unconfirmed or outdated limit is enough, as the step asks for both together.
  const stale = limits.some(({ confirmationFreshness: fresh }) => fresh === 'yok' || fresh === 'eski');
  // Each entry is either a step or the falsy result of its condition, 0 for the missing parameters
  // and false for the others; the filter at the end keeps the objects. The parameter step names
  // all missing values but links to a new entry for the first one. An eligibility of "uygun_degil"
  // advises against applying and also suppresses the step that asks for a sale. Any other value
  // but "uygun" asks for the position to be completed and leaves that step possible.
  return [
    missing.length &&
      adimOlustur(
        `TCMB talimatındaki ${missing.length} değeri parametre defterine girin: ${missing.map(({ ad }) => ad.replace('Döviz dönüşümü — ', '')).join(', ')}.`,
        {
          hedef: hedef(PARAMETERS, {
            parametreler: { kod: missing[0]?.code ?? '', yeni: 'evet' },
            referans: 'Parametreler',
          }),
          sorumlu: MALI_MUSAVIR,
        },
      ),
    position.eligibility !== 'uygun' &&
      adimOlustur(
        position.eligibility === 'uygun_degil'
          ? 'Ek-C kalemlerini kontrol edin; doğruysa bu pozisyonla başvurmayın, oran düşünce yeni tarihli formla yeni dosya açın.'
          : 'Ek-C bilgilerini ve kalemlerini en güncel beyannameye göre tamamlayın.',
        { hedef: tab(state, 'pozisyon'), sorumlu: MALI_MUSAVIR },
      ),
    stale &&
      adimOlustur('Satış limitini ve destek tavanını aracı bankanıza teyit ettirip girin.', {
        hedef: tab(state, 'genel'),
        sorumlu: FINANS,
      }),
    counts.missingDocuments > 0 &&
      adimOlustur(`Eksik ${counts.missingDocuments} belgeyi tamamlayıp kaydedin.`, {
        hedef: tab(state, 'basvuru'),
        sorumlu: FINANS,
      }),
    counts.overduePayments > 0 &&
      adimOlustur('Gelmeyen destek ödemelerini bankanızdan sorun.', {
        hedef: tab(state, 'gecmis'),
        sorumlu: FINANS,
      }),
    position.eligibility !== 'uygun_degil' &&
      !transactions.some((sale) => isYuruyenIslem(sale.state)) &&
      adimOlustur('Sattığınız ya da satacağınız dövizi başvuru hazırlığı olarak ekleyin.', {
        hedef: tab(state, 'basvuru'),
        sorumlu: FINANS,
      }),
    state.state === 'on_degerlendirme' &&
      isPrepared &&
      adimOlustur(
        'Başvuruyu aracı bankanıza verin; hak ve tutar bankanın ve TCMB’nin değerlendirmesiyle kesinleşir.',
        {
          sorumlu: FINANS,
        },
      ),
  ].filter((step) => typeof step === 'object');
}
