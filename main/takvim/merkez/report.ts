/*
 * Prints a company's duties as a report and condenses the same data into a short assessment. Both
 * begin with readCentre, which checks access and builds the view that the screen uses, so they
 * work from the same rows. The report groups the rows into tables and puts labels in place of
 * codes; the assessment turns missing work into findings and open profile questions into steps to
 * take.
 */
import { localDateIso } from '#shared/dates/iso-date.ts';
import { buildExecutiveSummary } from '#shared/rapor/degerlendirme/build.ts';
import { adimOlustur, hedef, maddeOlustur } from '#shared/rapor/degerlendirme/items.ts';
import type { ReportSection } from '#shared/rapor/document.ts';
import { COMPANY_PARAM, type ReportParams, textParam } from '#shared/rapor/params.ts';
import { companyLabel } from '#shared/sirket/companies/company-label.ts';
import { eksikIs } from '#shared/takvim/merkez/evaluate.ts';
import {
  GRUPLAR,
  MERKEZ_DURUM_ADLARI,
  MERKEZ_GRUP_ADLARI,
  MERKEZ_PATH,
  MERKEZ_REPORT_CODE,
  MERKEZ_SORUMLU_ADLARI,
  MERKEZ_SORUMLULUK_NOTU,
  MERKEZ_SURUMU,
  MERKEZ_UYGUNLUK_ADLARI,
  PROFIL_DEGER_ADLARI,
} from '#shared/takvim/merkez/vocabulary.ts';
import type { SummaryProvider } from '../../rapor/assessment/providers.ts';
import type { ReportBuildContext } from '../../rapor/definitions/build-context.ts';
import type { ReportDefinition } from '../../rapor/definitions/registry.ts';
import { screenDocument } from '../../rapor/screens/screen-document.ts';
import { requireCompany } from '../../sirket/companies/company.ts';
import { buildMerkezView } from './view.ts';

const TITLE = 'Yükümlülük Merkezi raporu';

/**
 * The company is loaded first because the access check needs its id, and the check stands before
 * the view so that a refusal comes before the duties are gathered.
 */
function readCentre(params: ReportParams, ctx: ReportBuildContext) {
  const company = requireCompany(ctx.db, textParam(params, COMPANY_PARAM.key) ?? '');
  ctx.assertCompanyAccess(company.id);
  return { company, view: buildMerkezView(ctx, ctx.user, company.id, localDateIso(ctx.now)) };
}

export const merkezReport: ReportDefinition = {
  code: MERKEZ_REPORT_CODE,
  title: TITLE,
  description: 'Şirkete uygulanan yükümlülükler, sorumluları ve programdaki kayıtlarının durumu.',
  moduleId: 'uyum',
  permission: 'export',
  params: [COMPANY_PARAM],
  build(params, ctx) {
    const { company, view } = readCentre(params, ctx);
    const { ozet, satirlar, profil } = view;
    // Yields one section for each entry of GRUPLAR, in that order, even if no row belongs to it.
    // The last column asks eksikIs and does not print `dikkat` directly; merkezEvaluation picks
    // its findings with the same function, so table and findings mark the same work.
    const groups = GRUPLAR.map(
      (grup): ReportSection => ({
        type: 'table',
        heading: MERKEZ_GRUP_ADLARI[grup],
        sheetName: MERKEZ_GRUP_ADLARI[grup],
        columns: [
          { key: 'baslik', label: 'İş', weight: 3 },
          { key: 'sorumlu', label: 'Sorumlu', weight: 1.6 },
          { key: 'uygunluk', label: 'Uygunluk', weight: 1.5 },
          { key: 'durum', label: 'Durum', weight: 1.5 },
          { key: 'sonTarih', label: 'Son kayıt', type: 'tarih', weight: 1.2 },
          { key: 'dikkat', label: 'Dikkat' },
        ],
        rows: satirlar
          .filter((row) => row.grup === grup)
          .map(({ baslik, sorumlu, uygunluk, durum, sonTarih, dikkat }) => ({
            baslik,
            sonTarih,
            sorumlu: MERKEZ_SORUMLU_ADLARI[sorumlu],
            uygunluk: MERKEZ_UYGUNLUK_ADLARI[uygunluk],
            durum: MERKEZ_DURUM_ADLARI[durum],
            dikkat: eksikIs({ uygunluk, dikkat }) ? 'Gerekir' : '',
          })),
      }),
    );
    // The number in the summary comes from the view's own totals and is not counted from the
    // tables above, so eksikIs and merkezOzetle have to agree on what needs attention.
    return screenDocument({
      code: MERKEZ_REPORT_CODE,
      title: TITLE,
      subtitle: company.name,
      scope: [
        { label: 'Şirket', value: companyLabel(company) },
        { label: 'Liste sürümü', value: MERKEZ_SURUMU },
      ],
      sections: [
        {
          type: 'paragraph',
          heading: 'Özet',
          text: `${ozet.toplam} işin ${ozet.dikkatGerektiren} tanesi dikkat gerektiriyor. ${MERKEZ_SORUMLULUK_NOTU}`,
        },
        ...groups,
        {
          type: 'keyValue',
          heading: 'Şirket profili',
          items: profil.map(({ soru, deger, aciklama }) => ({
            label: soru,
            value: `${PROFIL_DEGER_ADLARI[deger]}. ${aciklama}`,
          })),
        },
      ],
    });
  },
};

/** Work that left no record, and questions whose answer decides what else there is to do. */
export const merkezEvaluation: SummaryProvider = ({ params, ctx }) => {
  const { company, view } = readCentre(params, ctx);
  // Nobody answers for a closed company any more.
  const undecided = view.profil.filter(({ deger }) => deger === 'belirsiz' && company.status === 'aktif');
  const left = view.satirlar.filter(eksikIs);
  // Shared by all steps, since each question is answered on the same profile tab.
  const questions = {
    hedef: hedef(MERKEZ_PATH, { parametreler: { sekme: 'profil' }, referans: 'Şirket profili' }),
  };
  // Findings all carry the weight 'orta'. A duty without a screen gets no link, and a screen
  // without a name is called by the duty's title. With no undecided question the second entry of
  // `yargiEk` is 0, which filter(Boolean) removes, so no stray "0" reaches the text. The pattern
  // in `kapsam` ends the label with exactly one added or kept dot: "Ada" becomes "Ada.", and "Ada
  // Ltd." stays as it is.
  return buildExecutiveSummary({
    kod: MERKEZ_REPORT_CODE,
    konu: 'Yükümlülükler',
    bulgular: [
      ...left.map(({ baslik, aciklama, ekran, ekranAdi, sorumlu }) =>
        maddeOlustur('orta', `${baslik}: ${aciklama}`, {
          ...(ekran && { hedef: hedef(ekran, { referans: ekranAdi ?? baslik }) }),
          sorumlu: MERKEZ_SORUMLU_ADLARI[sorumlu],
        }),
      ),
    ],
    yol: undecided.map(({ soru }) => adimOlustur(`Cevaplayın: ${soru}`, questions)),
    yargiEk: [
      `${view.ozet.toplam} işin ${view.ozet.uygunluk.uygulanir} tanesi şirkete uygulanır.`,
      undecided.length &&
        `${undecided.length} profil sorusu cevapsız; bunlara bağlı işlerin gerekip gerekmediği belirlenemedi.`,
    ]
      .filter(Boolean)
      .join(' '),
    dayanak: [`Yükümlülük listesi ${MERKEZ_SURUMU}`, 'Şirket profili ve programdaki kayıtlar'],
    kapsam: companyLabel(company).replace(/\.?$/, '.'),
    uyarilar: [MERKEZ_SORUMLULUK_NOTU],
  });
};
