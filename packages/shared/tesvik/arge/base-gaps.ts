import { monthsBetween } from '../../dates/months.ts';
import { meets, type Span } from '../../dates/span.ts';
import { formatMoneyMinor } from '../../text/display.ts';
import { staffCostName, type UnbookedStaffCost } from '../destek/staff-costs.ts';
import type { ArgeDeductionKind } from './records.ts';

interface Gap {
  /** Among what a partial sum lacks. */
  name: string;
  /** What is wrong and what to do about it. */
  note: string;
}

/** Money of a project that the base ought to know of, but that stands with none of its expenses. */
export interface BaseGap extends Gap {
  deductionKind: ArgeDeductionKind;
  /** The project runs in an R&D or design centre. */
  ofCenter: boolean;
}

export const staffCostGap = (cost: UnbookedStaffCost): Gap => ({
  name: staffCostName(cost),
  note: `${cost.projectCode}: ${formatMoneyMinor(cost.costMinor)} personel-zaman maliyeti indirim tabanında yok, çünkü taban giderlerden oluşur. Maliyeti projeye personel gideri olarak yazın.`,
});

export interface UnsharedGrant {
  projectId: string;
  projectCode: string;
  title: string;
  amountMinor: number | null;
  /** What it takes of expenses; none without any share. */
  sharedMinor: number | null;
  /** The same of the period's expenses. */
  sharedNowMinor: number | null;
  /** It takes a share of staff time, of which the base knows nothing. */
  ofTime: boolean;
  /** Only its TÜBİTAK file knows of it: there is no support record yet that could take a share of anything. */
  isUnrecorded?: boolean;
  /** What its institution has granted for spending of which no share of it tells; none where the shares suffice. */
  unsharedMinor?: number;
  /** By how much its shares exceed what it has brought by its institution's file; none where they don't. */
  lostMinor?: number;
  /** It went back. */
  isRefunded?: boolean;
  /** What its shares take beyond the decisions on the claims that ask for their expenses; none where they don't. */
  refusedMinor?: number;
  /** Expenses without a share of it that stand in a claim nobody has decided yet; none where there are none. */
  awaitedMinor?: number;
  /** Expenses of a running contract since the last claim that tells for which it is; none where there are none. */
  unclaimedMinor?: number;
}

/** What an institution has granted, and for the spending of which days. */
export interface GrantedPart {
  grantedMinor: number;
  spans: readonly Span[];
}

/** What has been granted beyond the grant's shares, unless all of it belongs to the spending of other days. */
export function grantedBeyondShares(
  parts: readonly GrantedPart[],
  { sharedMinor, sharedNowMinor }: Pick<UnsharedGrant, 'sharedMinor' | 'sharedNowMinor'>,
  days: Span,
): number {
  const total = (some: readonly GrantedPart[]) =>
    some.reduce((sum, { grantedMinor }) => sum + grantedMinor, 0);
  const elsewhere = parts.filter(({ spans }) => !spans.some((span) => meets(span, days)));
  const sharedElsewhere = (sharedMinor ?? 0) - (sharedNowMinor ?? 0);
  const left = total(parts) - (sharedMinor ?? 0);
  return Math.max(0, left - Math.max(0, total(elsewhere) - sharedElsewhere));
}

const SHARE_IT = 'Tahsisler ve Çakışma Kontrolü ekranında';

const isLeft = ({ amountMinor, sharedMinor }: UnsharedGrant) =>
  amountMinor === null || (sharedMinor ?? 0) < amountMinor;

/** The grant is in order but for the period's spending, of which it takes nothing yet. */
export const lacksOnlyThisPeriod = (grant: UnsharedGrant): boolean =>
  !grant.unsharedMinor &&
  !grant.lostMinor &&
  !grant.refusedMinor &&
  !grant.awaitedMinor &&
  !grant.unclaimedMinor &&
  !grant.ofTime &&
  grant.sharedMinor !== null &&
  grant.sharedNowMinor === null &&
  isLeft(grant);

export function grantGap(grant: UnsharedGrant): Gap {
  const { projectCode, title, amountMinor, sharedMinor, ofTime, unsharedMinor } = grant;
  const { lostMinor, isRefunded, refusedMinor, awaitedMinor, unclaimedMinor } = grant;
  if (ofTime)
    return {
      name: `${projectCode} projesinde personel-zamana tahsis edilmiş "${title}" hibesi`,
      note: `${projectCode}: "${title}" hibesi personel-zaman kayıtlarına tahsis edilmiş; taban giderlerden oluştuğu için etkisi belli değil. ${SHARE_IT} zaman tahsislerini arşive alıp hibeyi projenin personel giderine tahsis edin.`,
    };
  if (unsharedMinor)
    return {
      name: `${projectCode} projesinde "${title}" hibesinin tahsis edilmemiş ${formatMoneyMinor(unsharedMinor)} kararı`,
      note: `${projectCode}: "${title}" için kurumun verdiği destek, giderlere tahsis edilenden ${formatMoneyMinor(unsharedMinor)} fazla; bu tutar indirim tabanından düşülmedi. Dosyayı açıp "Destek kaydını güncelle" düğmesine basın, sonra kalanı ${SHARE_IT} giderlere tahsis edin.`,
    };
  if (lostMinor) {
    const lost = formatMoneyMinor(lostMinor);
    return {
      name: `${projectCode} projesinde "${title}" hibesinin ${isRefunded ? 'iade edilen' : 'verilmeyen'} ${lost} tutarı`,
      note: `${projectCode}: "${title}" hibesinden ${lost} ${isRefunded ? 'kuruma geri verildi' : 'kurumca verilmedi'}, ama giderlerin hibe payından düşülmedi; o kadar harcamayı şirket karşılıyor. Dosyada "Destek kaydını güncelle" düğmesine basın, sonra tahsisleri ${SHARE_IT} azaltın.`,
    };
  }
  if (refusedMinor) {
    const refused = formatMoneyMinor(refusedMinor);
    return {
      name: `${projectCode} projesinde "${title}" hibesinin kabul edilmeyen ${refused} payı`,
      note: `${projectCode}: "${title}" hibesinin giderlerdeki payı, taleplerinde hak edilen destekten ${refused} fazla; o kadar harcamayı şirket karşılıyor, ama indirim tabanında yok. Tahsisleri karar yazısına göre ${SHARE_IT} azaltın.`,
    };
  }
  if (awaitedMinor) {
    const awaited = formatMoneyMinor(awaitedMinor);
    return {
      name: `${projectCode} projesinde kararı beklenen taleplerdeki ${awaited} gidere verilecek "${title}" hibesi`,
      note: `${projectCode}: dönemin ${awaited} gideri kararı çıkmamış destek taleplerinde. "${title}" hibesinin bu giderleri karşılayan kısmı indirim tabanından düşülecek; karar gelince payını ${SHARE_IT} giderlere tahsis edin.`,
    };
  }
  if (unclaimedMinor) {
    const unclaimed = formatMoneyMinor(unclaimedMinor);
    return {
      name: `${projectCode} projesinde henüz karara bağlanmamış ${unclaimed} gidere verilecek "${title}" hibesi`,
      note: `${projectCode}: dönemin ${unclaimed} gideri sonuçlanan destek taleplerinden sonra yapıldı ve destek sürüyor. "${title}" hibesinin bu giderleri karşılayacak kısmı indirim tabanından düşülecek; destek talebinin kararı gelince payını ${SHARE_IT} giderlere tahsis edin. Desteklenmeyen giderin sınıfında "Hibeye uygun değil" seçin.`,
    };
  }
  if (grant.isUnrecorded)
    return {
      name: `${projectCode} projesinde giderlere paylaştırılmamış "${title}" hibesi`,
      note: `${projectCode}: TÜBİTAK dosyasındaki hibenin destek kaydı yok; indirim tabanına etkisi belli değil. Dosyayı açıp "Destek kaydını güncelle" düğmesine basın, sonra hibeyi ${SHARE_IT} giderlere tahsis edin. Aynı hibeyi elle de yazdıysanız o kaydı tahsisleriyle arşive alın.`,
    };
  if (lacksOnlyThisPeriod(grant))
    return {
      name: `${projectCode} projesinde bu dönemin giderlerine paylaştırılmamış "${title}" hibesi`,
      note: `${projectCode}: "${title}" hibesinden ${amountMinor === null ? '' : `${formatMoneyMinor(amountMinor - (sharedMinor ?? 0))} `}kalan var, ama bu dönemin giderlerinde payı yok; indirim tabanına etkisi belli değil. Dönemin payını ${SHARE_IT} giderlere tahsis edin.`,
    };
  return sharedMinor === null
    ? {
        name: `${projectCode} projesinde giderlere paylaştırılmamış "${title}" hibesi`,
        note: `${projectCode}: "${title}" hibesi onaylı, ama hiçbir gidere tahsis edilmemiş; indirim tabanına etkisi belli değil. Hibeyi Tahsisler ve Çakışma Kontrolü ekranında giderlere paylaştırın.`,
      }
    : {
        name: `${projectCode} projesinde tutarı tahsislerine uymayan "${title}" hibesi`,
        note: `${projectCode}: "${title}" hibesi ${formatMoneyMinor(amountMinor)}, tahsisleri ${formatMoneyMinor(sharedMinor)}; indirim tabanından hibenin tutarı kadar düşülmedi. Tahsisleri Tahsisler ve Çakışma Kontrolü ekranında ya da hibenin tutarını düzeltin.`,
      };
}

/** A research grant of which nobody has said for which project it is. */
export const grantWithoutProject = (title: string): Gap => ({
  name: `projesi seçilmemiş "${title}" hibesi`,
  note: `"${title}" bir Ar-Ge hibesi, ama hangi projeye ait olduğu belli değil; indirim tabanına etkisi bilinmiyor. Destek kaydını açıp projesini seçin.`,
});

/** Bought before the period, and part of the base of its own year with that year's depreciation. */
export interface EarlierAsset {
  id: string;
  projectId: string;
  projectCode: string;
  expenseDate: string;
  amountMinor: number | null;
  depreciationMinor: number | null;
  projectSharePercent: string | null;
}

const MONTHS_IN_YEAR = 12;

/** Whether there is still something to write off, when every year takes as much as the first. */
export function hasValueLeft(
  { expenseDate, amountMinor, depreciationMinor }: EarlierAsset,
  periodTo: string,
): boolean {
  const years = Math.floor((monthsBetween(expenseDate, periodTo) ?? 0) / MONTHS_IN_YEAR);
  return amountMinor === null || years * (depreciationMinor ?? 0) < amountMinor;
}

export const assetGap = (projectCode: string): Gap => ({
  name: `${projectCode} projesinde önceki yıllarda alınan varlıkların amortismanı`,
  note: `${projectCode}: önceki yıllarda alınan varlıkların bu dönemki amortismanı tabanda yok. Amortismanı, hibeyle karşılanan payını düşüp projeye "Diğer gider" olarak yazın ve sınıfını "Amortisman" seçin; varlık satıldıysa tutara 0 yazın.`,
});

/** What of an expense or a year's depreciation belongs to the project. */
const ofProject = (
  minor: number | null,
  { projectSharePercent }: Pick<EarlierAsset, 'projectSharePercent'>,
) => ((minor ?? 0) * Number(projectSharePercent ?? 100)) / 100;

/** Somebody may round to whole lira. */
const isAlike = (one: number, other: number): boolean => Math.abs(one - other) <= 100;

/**
 * Whether depreciation was written as whole as that of an asset, or of all assets together, of which a grant has paid a part:
 * the grant leaves the base with each year's depreciation.
 */
export function holdsGrantedDepreciation(
  written: readonly Pick<EarlierAsset, 'amountMinor' | 'projectSharePercent'>[],
  assets: readonly EarlierAsset[],
  isGranted: (asset: EarlierAsset) => boolean,
): boolean {
  const yearly = (some: readonly EarlierAsset[]) =>
    some.map((asset) => ofProject(asset.depreciationMinor, asset));
  const [granted, own] = [yearly(assets.filter(isGranted)), yearly(assets.filter((one) => !isGranted(one)))];
  const parts = written.map((expense) => ofProject(expense.amountMinor, expense));
  const sumOf = (minors: readonly number[]) => minors.reduce((sum, minor) => sum + minor, 0);
  return (
    granted.length > 0 &&
    (isAlike(sumOf(parts), sumOf([...granted, ...own])) ||
      parts.some(
        (part) => granted.some((minor) => isAlike(part, minor)) && !own.some((minor) => isAlike(part, minor)),
      ))
  );
}

export const grantedAssetGap = (projectCode: string): Gap => ({
  name: `${projectCode} projesinde amortismandan düşülecek hibe payı`,
  note: `${projectCode}: yazılan amortisman, önceki yıllarda hibeyle alınan varlığın bütün amortismanı kadar; hibenin payı düşülmemiş görünüyor. Payı tutardan düşün; amortisman başka bir varlığınsa bunu "İndirim kararının gerekçesi" alanına yazın.`,
});
