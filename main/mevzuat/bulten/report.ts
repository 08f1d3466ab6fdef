/*
 * Presents the monthly bulletin in two ways: as a full report document and as a short assessment
 * with findings and next steps. Both take the month from the same parameter and the figures from
 * bultenKur, so they agree on what the month holds. The document also reads the cards themselves,
 * issue by issue, whereas the assessment needs nothing but the counts.
 */
import { setImmediate } from 'node:timers/promises';
import { localDateIso } from '#shared/dates/iso-date.ts';
import { monthOf } from '#shared/dates/months.ts';
import { MEVZUAT_BULTEN_REPORT_CODE, MEVZUAT_RAPORLAR_ROUTE } from '#shared/mevzuat/yerler.ts';
import { buildExecutiveSummary } from '#shared/rapor/degerlendirme/build.ts';
import { adimOlustur, hedef, maddeOlustur } from '#shared/rapor/degerlendirme/items.ts';
import type { AttentionItem, GuidanceStep } from '#shared/rapor/degerlendirme/summary.ts';
import type { ReportDocument, ReportSection } from '#shared/rapor/document.ts';
import { type ReportParams, textParam } from '#shared/rapor/params.ts';
import { formatDate } from '#shared/text/dates.ts';
import { MEVZUAT_HUKUKI_NOT } from '#shared/text/disclaimers.ts';
import { sharedDataOf } from '../../db/shared-data.ts';
import { listMevzuatKartlari } from '../../db/stores/mevzuat/cards.ts';
import type { SummaryProvider } from '../../rapor/assessment/providers.ts';
import type { ReportDefinition } from '../../rapor/definitions/registry.ts';
import { kartBolumu } from '../analiz/card-report.ts';
import { digerUyarilar } from '../analiz/finish.ts';
import { kartDto } from '../analiz/views.ts';
import { type Bulten, bultenKur } from './bulletin.ts';

const TITLE = 'Aylık Mevzuat Bülteni';
const KAYNAK = 'Resmî Gazete analizleri ve değişiklik kartları (yerel kayıt)';

/** The month that a report names; the current one without a name. */
const bultenAyi = (params: ReportParams, now: Date): string =>
  textParam(params, 'ay') ?? monthOf(localDateIso(now));

/** "16.01.2026 · 33139" */
const sayiAdi = ({ bultenTarihi, gazeteSayisi }: Bulten['analizler'][number]): string =>
  [formatDate(bultenTarihi), gazeteSayisi].filter(Boolean).join(' · ');

/**
 * The heading block that stands before an issue's cards and says where they came from. The lines
 * for unread headings and warnings are left out when there is nothing to list.
 */
function kunyeBolumu(analysis: Bulten['analizler'][number]): ReportSection {
  // Read from the same uyariJson that gave okunamayanlar, so the two kinds of message appear under
  // separate labels.
  const warnings = digerUyarilar(analysis.uyariJson);
  return {
    type: 'keyValue',
    heading: `Resmî Gazete ${sayiAdi(analysis)}`,
    items: [
      { label: 'Analiz', value: analysis.baslik },
      { label: 'Kart', value: analysis.kartSayilari.toplam, type: 'tamsayi' },
      ...(analysis.okunamayanlar.length
        ? [{ label: 'Okunamayan başlıklar', value: analysis.okunamayanlar.join(' · ') }]
        : []),
      ...(warnings.length ? [{ label: 'Uyarılar', value: warnings.join(' · ') }] : []),
      { label: 'Adres', value: analysis.kaynakUrl },
      { label: 'Erişim', value: analysis.erisimTarihi, type: 'tarihsaat' },
      { label: 'Belge özeti (SHA-256)', value: analysis.belgeSha256 },
      { label: 'Ayrıştırıcı', value: `${analysis.ayristiriciSurumu} (program ${analysis.programSurumu})` },
    ],
  };
}

/**
 * An issue's identity block must come directly before its cards, since the sections are printed in
 * the order in which they are pushed.
 */
async function build(
  params: ReportParams,
  ctx: Parameters<ReportDefinition['build']>[1],
): Promise<ReportDocument> {
  const db = sharedDataOf(ctx.db);
  const { etiket, analizler, okunamayanlar, sayilar } = bultenKur(db, bultenAyi(params, ctx.now));
  // Headings of analyses that failed as a whole come first. They are printed even when the month
  // has no finished analysis, because both branches of sections below end with issues.
  const issues: ReportSection[] = okunamayanlar.length
    ? [{ type: 'paragraph', heading: 'Okunamayan başlıklar', text: okunamayanlar.join('\n') }]
    : [];
  // Cards are read for one analysis at a time, and each card becomes a section labelled with its
  // issue.
  for (const analysis of analizler) {
    issues.push(
      kunyeBolumu(analysis),
      ...listMevzuatKartlari(db, analysis.analizId).map((row) => kartBolumu(kartDto(row), sayiAdi(analysis))),
    );
    // Gives the event loop a turn after each issue, so that a month with many cards doesn't hold
    // up everything else.
    await setImmediate();
  }
  // A month without analyses still yields a valid document: one sentence takes the place of the
  // table of counts.
  return {
    code: MEVZUAT_BULTEN_REPORT_CODE,
    title: TITLE,
    subtitle: etiket,
    scope: [{ label: 'Dönem', value: etiket }],
    sections: analizler.length
      ? [
          {
            type: 'keyValue',
            heading: 'Ayın özeti',
            items: [
              { label: 'Resmî Gazete analizi', value: sayilar.gazete, type: 'tamsayi' },
              { label: 'Değişiklik kartı', value: sayilar.kart, type: 'tamsayi' },
              { label: 'Elle incelenecek', value: sayilar.elle, type: 'tamsayi' },
              { label: 'Henüz incelenmeyen', value: sayilar.yeni, type: 'tamsayi' },
              { label: 'Görev', value: sayilar.gorev, type: 'tamsayi' },
            ],
          },
          ...issues,
        ]
      : [
          {
            type: 'paragraph',
            text: `${etiket} ayında tamamlanmış Resmî Gazete analizi yok; bülten boş.`,
          },
          ...issues,
        ],
    disclaimer: MEVZUAT_HUKUKI_NOT,
  };
}

/**
 * The month isn't required here because bultenAyi falls back to the current one.
 */
export const bultenRaporu: ReportDefinition = {
  code: MEVZUAT_BULTEN_REPORT_CODE,
  moduleId: 'uyum',
  title: TITLE,
  description: 'Bir ayda incelenen Resmî Gazete sayılarının bütün değişiklik kartları, notları ve künyeleri.',
  permission: 'read',
  params: [{ key: 'ay', label: 'Ay', type: 'ay', hint: 'Boş bırakılırsa içinde bulunulan ay.' }],
  build,
};

/**
 * Findings and steps are written as lists in which a condition that doesn't hold leaves false;
 * those entries are filtered out at the end. A new entry can follow the same pattern without
 * touching the others.
 */
export const bultenOzeti: SummaryProvider = ({ params, ctx }) => {
  const ay = bultenAyi(params, ctx.now);
  // Renamed to failed, because the sum below takes a field of the same name from each analysis.
  const { etiket, analizler, okunamayanlar: failed, sayilar } = bultenKur(sharedDataOf(ctx.db), ay);
  const { gazete, kart, elle, yeni, gorev } = sayilar;
  // Starts from the failed analyses and adds the unread headings of the finished ones: 2 failed
  // and one analysis with 3 unread give 5.
  const unread = analizler.reduce((sum, { okunamayanlar }) => sum + okunamayanlar.length, failed.length);
  // Carries the month along, so the link leads to the same month even when it was filled in by
  // default.
  const target = { hedef: hedef(MEVZUAT_RAPORLAR_ROUTE, { parametreler: { ay } }) };
  const mandatory = { ...target, zorunlu: true };
  // Built before the branches because both use it: a month can have failed analyses and no
  // finished one.
  const ofUnread =
    unread > 0 &&
    maddeOlustur(
      'yuksek',
      `${unread} başlık okunamadı; değişiklikleri bültende yok. Gazete Analizi ekranında yeniden deneyin ya da Resmî Gazete metninden okuyun.`,
      mandatory,
    );
  // The order is that of urgency: unread headings and manual paragraphs are 'yuksek', new cards
  // and tasks 'orta'. One card can count twice, as manual and as a task.
  const items: (AttentionItem | false)[] = analizler.length
    ? [
        ofUnread,
        elle > 0 &&
          maddeOlustur(
            'yuksek',
            `${elle} paragraf bilinen kalıplara uymadı (“Elle incelenecek”); bunlar Resmî Gazete metninden okunmalıdır.`,
            mandatory,
          ),
        yeni > 0 &&
          maddeOlustur(
            'orta',
            `${yeni} kart henüz incelenmedi; bülten bu kartları “yeni” olarak gösterir.`,
            target,
          ),
        gorev > 0 &&
          maddeOlustur('orta', `${gorev} kart “görev” olarak işaretli; yapılacak iş bekliyor.`, target),
      ]
    : [
        ofUnread,
        maddeOlustur('orta', `${etiket} ayında tamamlanmış Resmî Gazete analizi yok; bülten boş.`, mandatory),
      ];
  // At least one step remains in either case: saving the bulletin when there is one, or analysing
  // the month's issues when there is none.
  const steps: (GuidanceStep | false)[] = analizler.length
    ? [
        yeni > 0 &&
          adimOlustur(
            'Gazete Analizi ekranında yeni kartları incelendi, not alındı, ilgisiz ya da görev olarak işaretleyin.',
            target,
          ),
        adimOlustur(
          'Bülteni HTML, PDF, Word ya da Excel olarak kaydedin; paylaşmak için e-posta taslağını siz onaylayarak açın.',
          target,
        ),
      ]
    : [
        adimOlustur(
          'Bugün ya da Gazete Analizi ekranında o ayın sayılarını inceleyin, sonra bülteni alın.',
          target,
        ),
      ];
  // The verdict line gives the issue and card counts, and the unread headings appear among the
  // findings instead.
  return buildExecutiveSummary({
    kod: MEVZUAT_BULTEN_REPORT_CODE,
    konu: 'Aylık mevzuat bülteni',
    yargiEk: analizler.length
      ? `${etiket} ayında ${gazete} gazete analizi ve ${kart} kart var.`
      : `${etiket} ayı için bülten verisi yok.`,
    bulgular: items.filter((item) => item !== false),
    yol: steps.filter((step) => step !== false),
    dayanak: [KAYNAK],
    kapsam: `Dönem: ${etiket}.`,
    uyarilar: [MEVZUAT_HUKUKI_NOT],
  });
};
