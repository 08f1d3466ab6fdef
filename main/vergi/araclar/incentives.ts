// The two tools that read incentive certificates.
import { fieldError } from '#shared/errors/field-issues.ts';
import { D, toMoney, ZERO } from '#shared/money/decimal.ts';
import { fromMinor } from '#shared/money/minor.ts';
import { src } from '#shared/money/source-ref.ts';
import { inLira } from '#shared/vergi/hesap/inputs.ts';
import type { VergiGirdisi } from '#shared/vergi/requests.ts';
import type { IndirimliKvBelgesi } from '#shared/vergi/tesvik/distribution.ts';
import { hesaplaIndirimliKvDonemi } from '#shared/vergi/tesvik/indirimli-kv.ts';
import { hesaplaYatirimTesviki, type TesvikGirdisi } from '#shared/vergi/tesvik/yatirim-tesviki.ts';
import {
  getIncentiveCertificate,
  type IncentiveCertificateRow,
} from '../../db/stores/tesvik/yatirim/certificates.ts';
import type { HandlerContext } from '../../router/context.ts';
import { vergiParametreSeti } from '../girdiler/parameters.ts';

/**
 * Narrowed to the two members used here, so a caller need not have a whole handler context.
 */
export type ToolContext = Pick<HandlerContext, 'db' | 'assertCompanyAccess'>;

/** Also a calculation for no company reads only certificates within the user's reach. */
function requireCertificate(
  ctx: ToolContext,
  companyId: string | null,
  id: string | null | undefined,
  field: string,
) {
  // An absent id skips the lookup and ends in the same error as an unknown one, placed on the
  // given field.
  const certificate = id ? getIncentiveCertificate(ctx.db, id) : undefined;
  if (!certificate)
    throw fieldError(field, 'Teşvik belgesi bulunamadı. Listeyi yenileyip belgeyi yeniden seçin.');
  // Access is checked against the certificate's own company, before the comparison below. With a
  // null companyId that comparison is skipped and this is the check that remains.
  ctx.assertCompanyAccess(certificate.companyId);
  if (companyId && certificate.companyId !== companyId)
    throw fieldError(field, 'Seçilen teşvik belgesi bu şirkete ait değil.');
  return certificate;
}

export function tesvik(ctx: ToolContext, girdi: VergiGirdisi<'tesvik'>, companyId: string | null) {
  const { oranKaynagi, rejimGerekcesi: gerekce, yeniRejim, belge2024SonrasiAlindi: asgariBelge } = girdi;
  // A belgeId is ignored unless the rates are to come from the certificate.
  const certificate =
    oranKaynagi === 'belge' ? requireCertificate(ctx, companyId, girdi.belgeId, 'belgeId') : null;
  const typed = {
    yatirimaKatkiOrani: girdi.elleYatirimaKatkiOrani ?? '0',
    vergiIndirimOrani: girdi.elleVergiIndirimOrani ?? '0',
  };
  // Typed dates win over the certificate's, but the revision date comes from the certificate
  // alone. Rates come from the certificate, else from the typed pair, in which a missing rate
  // counts as 0, else they are null. Without a reason in gerekce the regime override is dropped,
  // even if its flags are set.
  const input: TesvikGirdisi = {
    ...inLira(girdi),
    belgeTarihi: girdi.belgeTarihi ?? certificate?.issueDate ?? null,
    basvuruTarihi: girdi.basvuruTarihi ?? certificate?.applicationDate ?? null,
    revizyonTarihi: certificate?.revisionDate ?? null,
    elleOranlar: certificate ? ratesOf(certificate) : oranKaynagi === 'elle' ? typed : null,
    rejimGecersizKilma: gerekce ? { yeniRejim, asgariBelge, gerekce } : null,
  };
  return hesaplaYatirimTesviki(input, vergiParametreSeti(ctx.db, 'tesvik'));
}

/**
 * The rates carry their origin, so a result can point back to the certificate. The date is left
 * out of the source when there is no issue date, instead of being set to null.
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
  companyId: string | null,
  girdi: VergiGirdisi<'indirimliKv'>,
) {
  const input = inLira(girdi);
  // The index goes into the field path, so a bad third entry is reported at belgeler.2.belgeId.
  // The first bad entry stops the whole calculation.
  const belgeler = input.belgeler.map((entry, index) =>
    belgeOf(requireCertificate(ctx, companyId, entry.belgeId, `belgeler.${index}.belgeId`), entry),
  );
  return hesaplaIndirimliKvDonemi({ ...input, belgeler }, vergiParametreSeti(ctx.db, 'indirimliKv'));
}

/** As the certificate's own record tells it: the planned investment, and the use that was entered with it. */
function belgeOf(
  certificate: IncentiveCertificateRow,
  girdi: IndirimliKvBelgesi['girdi'],
): IndirimliKvBelgesi {
  const { investmentMinor, contributionRate, currency } = certificate;
  // An investment of 10,000,000 at a rate of 0.3 gives a pool of 3,000,000. In another currency
  // the product would not be in lira, so the pool and its kind stay null.
  const havuz = currency === 'TRY' ? toMoney(fromMinor(investmentMinor).times(contributionRate)) : null;
  // Compared with null because false is a choice too: it sets a regime aside, while null leaves
  // the decision to the dates.
  const overridden = girdi.rejimYeni !== null || girdi.rejimAsgari !== null;
  // The use entered with the certificate goes wholly to yatirim of the earlier years, and the
  // chain starts at zero. Dates typed for the calculation win over the certificate's, but the
  // completion visa is read from the certificate alone. Unlike in tesvik, an override without a
  // reason is kept, with an empty text.
  return {
    girdi,
    no: certificate.certificateNo,
    durum: certificate.status,
    havuz,
    havuzTuru: havuz && 'planlanan',
    vergiIndirimOrani: D(certificate.discountRate),
    oncekiYillar: { yatirim: fromMinor(certificate.usedContributionMinor), diger: ZERO },
    zincir: { yatirim: ZERO, diger: ZERO },
    ilkKullanimYili: null,
    rejim: {
      basvuruTarihi: girdi.basvuruTarihi ?? certificate.applicationDate,
      belgeTarihi: girdi.belgeTarihi ?? certificate.issueDate,
      revizyonTarihi: girdi.revizyonTarihi ?? certificate.revisionDate,
      yatirimBaslangicTarihi: girdi.yatirimBaslangicTarihi,
      kismiIsletmeTarihi: girdi.kismiIsletmeTarihi,
      tamIsletmeTarihi: girdi.tamIsletmeTarihi,
      tamamlamaTarihi: certificate.completionVisaDate,
      gecersizKilma: overridden
        ? { yeniRejim: girdi.rejimYeni, asgariBelge: girdi.rejimAsgari, gerekce: girdi.rejimGerekcesi ?? '' }
        : null,
    },
  };
}
