// The two tools that read incentive certificates.
import { fieldError } from '#shared/errors/field-issues.ts';
import { D } from '#shared/money/decimal.ts';
import { fromMinor } from '#shared/money/minor.ts';
import { src } from '#shared/money/source-ref.ts';
import { contributionDoubt } from '#shared/tesvik/yatirim/belge/evaluate.ts';
import { higherRateDoubt } from '#shared/tesvik/yatirim/belge/manufacturing.ts';
import { periodEndDate, periodLawDate } from '#shared/tesvik/yatirim/katki/periods.ts';
import { apportionedNotes } from '#shared/tesvik/yatirim/katki/terms.ts';
import { checkStrategicMinimum } from '#shared/tesvik/yatirim/uygunluk/minimum-investment.ts';
import { inLira } from '#shared/vergi/hesap/inputs.ts';
import type { VergiGirdisi } from '#shared/vergi/requests.ts';
import { endedIn, endOfUse, expiredNotes } from '#shared/vergi/tesvik/certificate-life.ts';
import { USABLE_CERTIFICATE_STATUSES } from '#shared/vergi/tesvik/certificates.ts';
import type { IndirimliKvBelgesi } from '#shared/vergi/tesvik/distribution.ts';
import { hesaplaIndirimliKvDonemi } from '#shared/vergi/tesvik/indirimli-kv.ts';
import { hesaplaYatirimTesviki, type TesvikGirdisi } from '#shared/vergi/tesvik/yatirim-tesviki.ts';
import type { Db } from '../../../db/connection.ts';
import { findById } from '../../../db/history/save.ts';
import { incentiveCertificates } from '../../../db/schema/index.ts';
import { companyYears, lawDayOfNamedYear, namedFiscalYear } from '../../../db/stores/sirket/fiscal-years.ts';
import {
  type IncentiveCertificateRow,
  listIncentiveCertificates,
} from '../../../db/stores/tesvik/yatirim/certificates.ts';
import type { ToolContext } from '../../../vergi/araclar/incentive-tools.ts';
import { vergiParametreSeti } from '../../../vergi/girdiler/parameters.ts';
import { lifeOf } from '../lives.ts';
import { resolveTesvikParameters } from '../parameters.ts';
import { type BelgePaketi, belgeKayitlari, belgePaketleri, toplamKatki } from './pack.ts';
import { rejimOf } from './past-years.ts';
import { recordedSupport } from './recorded-supports.ts';

/** Also a calculation for no company reads only certificates within the user's reach. */
function requireCertificate(
  ctx: ToolContext,
  companyId: string | null,
  id: string | null | undefined,
  field: string,
) {
  // A missing id skips the lookup and ends in the same field error as an id that matches no
  // record, so callers may pass an empty choice straight through.
  const certificate = id ? findById(ctx, incentiveCertificates, id) : undefined;
  if (!certificate)
    throw fieldError(field, 'Teşvik belgesi bulunamadı. Listeyi yenileyip belgeyi yeniden seçin.');
  // Access is checked on the certificate's own company, because companyId may be null and then
  // says nothing about whose certificate this is.
  ctx.assertCompanyAccess(certificate.companyId);
  // With a null companyId this test is skipped, and a certificate of whichever company passed the
  // access check is accepted.
  if (companyId && certificate.companyId !== companyId)
    throw fieldError(field, 'Seçilen teşvik belgesi bu şirkete ait değil.');
  return certificate;
}

/**
 * Gathers dates, rates and ledger figures and leaves the arithmetic to hesaplaYatirimTesviki. With
 * a certificate the rates and ledger come from its records; with typed rates or a program the
 * ledger is null.
 */
export function tesvik(ctx: ToolContext, girdi: VergiGirdisi<'tesvik'>, companyId: string | null) {
  const { oranKaynagi, rejimGerekcesi: gerekce, yeniRejim, belge2024SonrasiAlindi: asgariBelge } = girdi;
  // A belgeId is read only when the rates come from a certificate. With another source it is
  // ignored, and everything derived from the certificate below becomes null.
  const certificate =
    oranKaynagi === 'belge' ? requireCertificate(ctx, companyId, girdi.belgeId, 'belgeId') : null;
  const life = certificate && lifeOf(ctx.db, certificate);
  // A rate left blank counts as zero. These values are used only when oranKaynagi is 'elle'.
  const typed = {
    yatirimaKatkiOrani: girdi.elleYatirimaKatkiOrani ?? '0',
    vergiIndirimOrani: girdi.elleVergiIndirimOrani ?? '0',
  };
  // The chosen company's fiscal years decide the day; without a company, those of the
  // certificate's owner do.
  const degerGunu = lawDayOfNamedYear(
    ctx.db,
    companyId ?? certificate?.companyId ?? null,
    girdi.hesapDonemiYili,
  );
  // Typed certificate and application dates win over the recorded ones, while the revision date
  // comes only from the certificate. An override of the regime is passed on only with a reason;
  // without one, yeniRejim and asgariBelge have no effect here.
  const input: TesvikGirdisi = {
    ...inLira(girdi),
    degerGunu,
    belgeTarihi: girdi.belgeTarihi ?? life?.issuedOn ?? null,
    basvuruTarihi: girdi.basvuruTarihi ?? life?.appliedOn ?? null,
    revizyonTarihi: life?.revisedOn ?? null,
    asgariNotu: strategicNote(ctx, girdi, degerGunu),
    elleOranlar: certificate ? ratesOf(certificate) : oranKaynagi === 'elle' ? typed : null,
    rejimGecersizKilma: gerekce ? { yeniRejim, asgariBelge, gerekce } : null,
    defter: certificate && defterOf(ctx, certificate, girdi.hesapDonemiYili),
  };
  return hesaplaYatirimTesviki(input, vergiParametreSeti(ctx.db, 'tesvik'));
}

/**
 * Gives a text only for the strategic program when its minimum isn't met; null means there is
 * nothing to note.
 */
function strategicNote({ db }: ToolContext, girdi: VergiGirdisi<'tesvik'>, degerGunu: string): string | null {
  const { oranKaynagi, program, sabitYatirimMinor, basvuruTarihi, belgeTarihi } = girdi;
  if (oranKaynagi !== 'program' || program !== 'stratejik') return null;
  // The minimum is that of the application day, else of the certificate day, else of the
  // calculation's own day. Only typed dates count here, not those of a recorded certificate.
  const day = basvuruTarihi ?? belgeTarihi ?? degerGunu;
  const { met, text } = checkStrategicMinimum(
    fromMinor(sabitYatirimMinor),
    null,
    resolveTesvikParameters(db, day),
  );
  return met ? null : text;
}

/** What the certificate has earned and used before the first year of the projection. */
function defterOf(
  { db }: ToolContext,
  certificate: IncentiveCertificateRow,
  yil: number,
): TesvikGirdisi['defter'] {
  // The period is the bare year, such as "2025" for 2025, so the pack is that of the annual
  // period.
  const [pack] = belgePaketleri(db, [certificate], yil, String(yil));
  // The ledger figures are handed on as lira, so a certificate in another currency gives no ledger
  // at all rather than amounts in the wrong unit.
  if (!pack || certificate.currency !== 'TRY') return null;
  const { lapse, life } = pack;
  const { endDate } = namedFiscalYear(db, certificate.companyId, yil);
  // Evaluates the certificate as of a given day and keeps the result only if its pool rests on
  // earned contribution. A planned pool gives null, so it can't pass for an earned one.
  const earnedBy = (day: string) => {
    const evaluation = belgeKayitlari(db, [certificate], day)[0]?.evaluation;
    return evaluation?.poolBasis === 'hak_edilen' ? evaluation : null;
  };
  // The completed spending is measured on the completion day, or at the year's end if that day
  // isn't known, and is null while the investment goes on. The first year is the ledger's; without
  // one, the earliest possible year stands in, but only if the certificate carries a used amount
  // other than zero.
  return {
    hakEdilen: earnedBy(endDate)?.contributionPool ?? null,
    tamamlananHarcama: life.completed
      ? (earnedBy(life.completedOn ?? endDate)?.taxBasisSpending.value ?? null)
      : null,
    ...usedBefore(pack),
    yanan: lapse,
    degerleme: pack.degerleme,
    sonKullanim: pack.end,
    digerPay: pack.terms?.otherIncomeShare ?? null,
    ilkYil: pack.ilkDonemYili ?? (certificate.usedContributionMinor ? pack.enErkenYil : null),
    kayitliDestek: recordedSupport(db, certificate.id),
    source: src('hesap', 'katki-defteri', `Katkı Kullanım Defteri (${certificate.certificateNo})`, {
      table: 'contribution_uses',
    }),
  };
}

/**
 * The source carries a date only if the certificate has an issue date; otherwise the key is left
 * out altogether.
 */
const ratesOf = ({
  id,
  certificateNo,
  contributionRate,
  discountRate,
  issueDate,
}: IncentiveCertificateRow) => ({
  yatirimaKatkiOrani: contributionRate,
  vergiIndirimOrani: discountRate,
  source: src('kayit', id, `Teşvik belgesi ${certificateNo} (belgedeki oranlar)`, {
    table: 'incentive_certificates',
    ...(issueDate && { date: issueDate }),
  }),
});

export function indirimliKvHesapla(
  ctx: ToolContext,
  { companyId, periodId }: { companyId: string | null; periodId: string | null },
  girdi: VergiGirdisi<'indirimliKv'>,
) {
  const { belgeler, ...input } = inLira(girdi);
  // Each chosen certificate is checked before packs are built. The index ties an error to its row:
  // the second one reports on belgeler.1.belgeId.
  const certificates = belgeler.map(({ belgeId }, index) =>
    requireCertificate(ctx, companyId, belgeId, `belgeler.${index}.belgeId`),
  );
  const packs = new Map(
    belgePaketleri(ctx.db, certificates, input.yil, input.donem).map((pack) => [pack.certificate.id, pack]),
  );
  // Without a company the first certificate's owner supplies the fiscal years, which set both the
  // period's end and its law day.
  const years = companyYears(ctx.db, companyId ?? certificates[0]?.companyId ?? null, periodId);
  // The spread comes first so that the values worked out here, belgeler among them, stand beside
  // the typed ones. Certificates keep the order in which they were entered, and an entry without a
  // pack adds nothing.
  return hesaplaIndirimliKvDonemi(
    {
      ...input,
      disaridaKalan: leftOut(ctx.db, companyId, girdi),
      donemSonu: periodEndDate(input.donem, years),
      degerGunu: periodLawDate(input.donem, years),
      belgeler: belgeler.flatMap((entry) => {
        const pack = packs.get(entry.belgeId);
        return pack ? [belgeOf(ctx.db, pack, entry)] : [];
      }),
    },
    vergiParametreSeti(ctx.db, 'indirimliKv'),
  );
}

/** The contribution used in earlier years. From before the ledger began nobody may know by which earnings. */
const usedBefore = ({ certificate, carriedOther, zincir: { oncekiYillar } }: BelgePaketi) => ({
  yatirim: fromMinor(certificate.usedContributionMinor + oncekiYillar.yatirim).minus(carriedOther),
  diger: fromMinor(oncekiYillar.diger).plus(carriedOther),
});

/**
 * Names the company's usable certificates that weren't entered although they still have
 * contribution left. Without a company there is no list to compare with, so the result is empty.
 */
function leftOut(db: Db, companyId: string | null, { belgeler, yil, donem }: VergiGirdisi<'indirimliKv'>) {
  const taken = new Set(belgeler.map(({ belgeId }) => belgeId));
  const others = companyId
    ? listIncentiveCertificates(db, {
        companyIds: [companyId],
        statuses: USABLE_CERTIFICATE_STATUSES,
      }).filter(({ id }) => !taken.has(id))
    : [];
  // A certificate that has ended by the year is passed over, and so is one whose remaining
  // contribution is zero or unknown.
  return belgePaketleri(db, others, yil, donem)
    .filter(({ evaluation, end }) => !endedIn(end, yil) && evaluation.remaining.value?.greaterThan(0))
    .map(({ certificate }) => certificate.certificateNo);
}

/** The certificate as its spendings and the contribution ledger leave it before the period. */
function belgeOf(db: Db, pack: BelgePaketi, girdi: IndirimliKvBelgesi['girdi']): IndirimliKvBelgesi {
  const { certificate, terms, evaluation, zincir, laterSpending, lapse, degerleme } = pack;
  const { poolBasis, contributionPool } = evaluation;
  // For another currency the pool, its kind and the total contribution become null below, since
  // they can't be set against lira amounts.
  const isLira = certificate.currency === 'TRY';
  const years = companyYears(db, certificate.companyId).numberedFrom(pack.year);
  const { tamIsletmeTarihi: completed } = girdi;
  // Carried other-income use moves from one share to the other without changing the sum. With 100
  // lira used before the ledger, 50 and 20 in earlier ledger years and 30 carried, the shares are
  // 120 and 50, together 170 as before.
  const before = usedBefore(pack);
  // A typed transfer date replaces the recorded one and the end of use is worked out again from
  // it. A typed completion date ends the investment period only if it falls before the year's
  // first day: for a year starting 1 January, 31 December still counts as before, 1 January
  // doesn't.
  return {
    girdi,
    sonKullanim: girdi.devirTarihi
      ? endOfUse({ ...pack.life, transferredOn: girdi.devirTarihi }, years)
      : pack.end,
    no: certificate.certificateNo,
    durum: certificate.status,
    havuz: isLira ? contributionPool.value : null,
    havuzTuru: isLira && poolBasis !== 'bilinmiyor' ? poolBasis : null,
    suphe: contributionDoubt(contributionPool),
    oranSuphesi: higherRateDoubt(pack.extra, D(certificate.discountRate), before.yatirim.plus(before.diger)),
    toplamKatki: isLira ? toplamKatki(pack) : null,
    kullanimNotlari: [
      ...expiredNotes(certificate.certificateNo, pack.life, pack.asOf),
      ...(girdi.tevsi ? [] : apportionedNotes(certificate.certificateNo, terms?.incomeTracking)),
    ],
    sonrakiHarcama: laterSpending,
    yanan: lapse,
    degerleme,
    suruyor: pack.underWay && !(completed && completed < years.yearOf(pack.year).startDate),
    yilIcindeBitti: pack.endedWithin,
    digerPay: terms?.otherIncomeShare ?? null,
    vergiIndirimOrani: D(certificate.discountRate),
    defterOncesi: fromMinor(certificate.usedContributionMinor).minus(pack.carriedOther),
    oncekiYillar: before,
    zincir: {
      yatirim: fromMinor(zincir.zincir.yatirimKullanim),
      diger: fromMinor(zincir.zincir.digerKullanim),
    },
    ilkKullanimYili: pack.ilkDonemYili,
    enErkenYil: pack.enErkenYil,
    rejim: rejimOf(pack, girdi),
  };
}
