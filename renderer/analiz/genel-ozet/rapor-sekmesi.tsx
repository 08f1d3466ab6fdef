/*
 * Explains the two reports of the summary page and lists the latest ones made for the company. The
 * upper cards are static text: the report options supply titles, CONTENTS supplies what each
 * report holds, and the steps describe the button in the page header. Below them, SonRaporlar asks
 * for the history of each report separately and merges the answers into one short list. It is
 * mounted only for users with the report module, so others send no history query and read why the
 * list is absent.
 */
import { BulletList } from '#kit/fields/bullet-list.tsx';
import { Card } from '#kit/fields/card.tsx';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { Skeleton } from '#kit/primitives/surface.tsx';
import { SavedReportActions } from '#kit/report/saved-reports.tsx';
import { usePermission } from '#kit/session/permission.ts';
import { GENEL_DEGERLENDIRME_REPORT_CODE, GENEL_OZET_REPORT_CODE } from '#shared/rapor/codes.ts';
import { REPORT_FORMAT_LABELS } from '#shared/rapor/formats.ts';
import { formatDateTime } from '#shared/text/dates.ts';
import { useApiQuery } from '../../app/api/hooks.ts';
import { ArrowLink } from '../../app/links/arrow-link.tsx';

/**
 * The const assertion keeps each code a literal type, which lets it index CONTENTS directly. An
 * option added here needs an entry there as well.
 */
export const OZET_RAPOR_SECENEKLERI = [
  {
    code: GENEL_OZET_REPORT_CODE,
    baslik: 'Genel Özet raporu',
    aciklama: 'Şirketin bütününü yönetime anlatan rapor.',
  },
  {
    code: GENEL_DEGERLENDIRME_REPORT_CODE,
    baslik: 'Genel Değerlendirme raporu',
    aciklama: 'Değerlendirme sekmesinin tamamı.',
  },
] as const;

/**
 * Written by hand and not read from the reports, so a change to a report's sections must be
 * repeated here.
 */
const CONTENTS = {
  [GENEL_OZET_REPORT_CODE]: [
    'Künye ve veri durumu',
    'Tek bakışta göstergeler',
    'En önemli 10 bulgu',
    'Yedi alanda teşhis ve tedavi planı',
    'Çelişkiler ve veri kalitesi',
  ],
  [GENEL_DEGERLENDIRME_REPORT_CODE]: [
    'Güçlü yönler, riskler ve çelişkiler',
    '30/60/90 günlük plan',
    'CFO kartları',
    'Borç servisi takvimi',
    'Nakit akışı kalitesi',
  ],
};

/**
 * Limits each query as well as the merged list. The card's description spells the number out as
 * "son beş", so the two have to change together.
 */
const RECENT_COUNT = 5;

export function OzetRaporSekmesi({ companyId }: { companyId: string }) {
  const { canModule } = usePermission();
  return (
    <>
      <div className="grid gap-4 lg:grid-cols-2">
        {OZET_RAPOR_SECENEKLERI.map(({ code, baslik, aciklama }) => (
          <Card key={code} title={baslik} description={aciklama}>
            <BulletList items={CONTENTS[code]} emptyText="" />
          </Card>
        ))}
      </div>
      <Card
        title="Rapor nasıl alınır"
        description="Başlıktaki tek “Rapor al” düğmesi iki raporu da üretir."
        className="print:hidden"
      >
        <ol className="grid list-decimal gap-1 pl-5">
          <li>Başlıktaki “Rapor al” düğmesine basın ve raporu seçin.</li>
          <li>Biçimi seçin (PDF, Excel veya HTML); Excel çıktısında her tablo ayrı sayfadadır.</li>
          <li>
            Teşhis, tedavi ve yorumlar olmadan yalnız sayıları ve tabloları istiyorsanız “Program yorumlarını
            dahil et” işaretini kaldırın.
          </li>
          <li>
            “PDF olarak kaydet” düğmesine basın; düğme, seçtiğiniz biçimin adını taşır. Dosya açılır ve
            aşağıdaki son raporlara eklenir.
          </li>
        </ol>
        <p className="text-muted text-sm">
          İki rapor Rapor Merkezi’nde de bulunur ve zamanlanabilir.{' '}
          <ArrowLink link={{ path: '/rapor/merkez' }}>Rapor Merkezi’ni aç</ArrowLink>
        </p>
      </Card>
      <Card
        title="Son raporlar"
        description="Bu şirket için üretilen son beş Genel Özet ve Genel Değerlendirme raporu."
      >
        {canModule('rapor') ? (
          <SonRaporlar companyId={companyId} />
        ) : (
          <p className="text-muted">
            Rapor geçmişini görmek için Raporlar modülünün kullanıcınız için açık olması gerekir.
          </p>
        )}
      </Card>
    </>
  );
}

function SonRaporlar({ companyId }: { companyId: string }) {
  // Each report gets the full limit, because the newest five may all be of one kind. Asking for
  // fewer of each could leave out a report that belongs in the list.
  const summaries = useApiQuery('rapor.history', {
    reportCode: GENEL_OZET_REPORT_CODE,
    companyId,
    limit: RECENT_COUNT,
  });
  const evaluations = useApiQuery('rapor.history', {
    reportCode: GENEL_DEGERLENDIRME_REPORT_CODE,
    companyId,
    limit: RECENT_COUNT,
  });
  // One failed query is enough to show the error, as a list with only one kind would pass for
  // complete. It comes before the loading test, where the failed query's missing data would keep
  // the skeleton up.
  const error = summaries.error ?? evaluations.error;
  if (error) return <QueryErrorNotice error={error} what="Rapor geçmişi" />;
  if (!summaries.data || !evaluations.data) return <Skeleton aria-busy className="h-16" />;
  // The spread builds a new array, so sorting does not reorder the query results themselves.
  // Comparing b with a puts the latest createdAt first; the values are compared as text, which
  // relies on a format whose text order is also time order. With five summaries and two
  // evaluations, seven are sorted and the two oldest dropped.
  const reports = [...summaries.data, ...evaluations.data]
    .sort((a, b) => b.createdAt.localeCompare(a.createdAt))
    .slice(0, RECENT_COUNT);
  if (!reports.length)
    return (
      <p className="text-muted">
        Bu şirket için henüz Genel Özet veya Genel Değerlendirme raporu üretilmedi. Başlıktaki “Rapor al”
        düğmesiyle ilk raporu alın.
      </p>
    );
  return (
    <ul className="grid gap-2">
      {reports.map((report) => (
        <li key={report.id} className="flex items-center justify-between gap-3">
          <div className="min-w-0">
            {report.title}
            <p className="text-muted text-xs">
              {formatDateTime(report.createdAt)} · {REPORT_FORMAT_LABELS[report.format]} · {report.fileName}
            </p>
          </div>
          <SavedReportActions report={report} />
        </li>
      ))}
    </ul>
  );
}
