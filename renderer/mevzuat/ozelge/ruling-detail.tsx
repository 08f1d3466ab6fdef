/*
 * Shows one ruling: its identity facts, a short summary, the user's note, the full text and the
 * articles it cites. Everything comes from a single query by belgeId, and the summary and note
 * boxes receive their starting data from that same response. A cited article is a link only when
 * the response says where it is held in the store, and otherwise it is plain text.
 */
import { Card } from '#kit/fields/card.tsx';
import { FactList } from '#kit/fields/fact-list.tsx';
import { Notice } from '#kit/fields/notice.tsx';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { Skeleton } from '#kit/primitives/surface.tsx';
import { OZELGE_NOT_ANAHTARI } from '#shared/mevzuat/arastirma/satir-notu.ts';
import { formatDate, formatDateTime } from '#shared/text/dates.ts';
import { useApiQuery } from '../../app/api/hooks.ts';
import { ArrowLink } from '../../app/links/arrow-link.tsx';
import { maddeBaglantisi } from '../kit/gezinme.ts';
import { KisaOzet } from '../kit/kisa-ozet.tsx';
import { NotKutusu } from '../kit/not-kutusu.tsx';
import { ResmiKaynak } from '../kit/resmi-kaynak.tsx';

/**
 * The archive page uses belgeId as the key too, so moving to another ruling mounts this afresh and
 * no state of the former one carries over.
 */
export function RulingDetail({ belgeId }: { belgeId: string }) {
  const query = useApiQuery('mevzuat.ozelgeGetir', { belgeId });
  const { data, error } = query;
  if (error) return <QueryErrorNotice error={error} what="Özelge" onRetry={() => void query.refetch()} />;
  // From here on data is present, so the code below reads its fields without further tests.
  if (!data) return <Skeleton className="h-64" />;
  // kanunNo here is the law of the ruling itself. Each citation has its own kanunNo, which is
  // renamed to law in the list below so that it does not hide this one.
  const { baslik, kanunNo, kanunAdi, kunye, atiflar, metin, yz } = data;
  return (
    <>
      <Card title={baslik}>
        <FactList
          items={{
            Tarih: data.tarih ? formatDate(data.tarih) : 'Kayıtlı değil',
            'Özelge no': data.ozelgeNo,
            Kanun: [kanunNo, kanunAdi].filter(Boolean).join(' · '),
            'Resmî adres': kunye.resmiUrl && <ResmiKaynak url={kunye.resmiUrl}>{kunye.resmiUrl}</ResmiKaynak>,
            Erişim: `${formatDateTime(kunye.erisimTarihi)} (sürüm ${kunye.surumNo})`,
            'Metin özeti (SHA-256)': kunye.sha256,
          }}
        />
        <KisaOzet istek={{ hedef: 'ozelge', belgeId }} yz={yz} />
        <NotKutusu hedefTuru="ozelge" hedefId={belgeId} satirRef={OZELGE_NOT_ANAHTARI} not={data.not} />
      </Card>
      <div className="grid items-start gap-4 lg:grid-cols-[1fr_20rem]">
        <Card title="Özelge metni">
          {data.kisaltildi && (
            <Notice tone="warning">Metin indirilirken kısaltıldı; tamamını resmî adresinde okuyun.</Notice>
          )}
          <p className="whitespace-pre-line text-sm">{metin || 'Metni boş.'}</p>
        </Card>
        <Card title="Madde atıfları" description="Depodaki maddeler açılabilir.">
          {atiflar.length ? (
            <ul className="grid gap-2 text-sm">
              {atiflar.map(({ etiket, kanunNo: law, maddeEtiketi, anahtar, kesinlik, depoda }) => {
                // Joins the cited law and the article label, and serves as the text both with and
                // without a link.
                const name = `${law} · ${maddeEtiketi}`;
                // The key includes etiket, so one article cited under two labels gives two
                // separate rows. The link names the document and article but no version. When
                // kesinlik is kunye, the line below tells the reader that the law was taken from
                // the ruling's identity data, not from the citation's own words.
                return (
                  <li key={`${law}:${anahtar}:${etiket}`}>
                    {depoda ? (
                      <ArrowLink link={maddeBaglantisi({ belge: depoda.belgeId, anahtar })}>{name}</ArrowLink>
                    ) : (
                      name
                    )}
                    <p className="text-muted text-xs">
                      {kesinlik === 'kunye' ? `${etiket} (kanun künyeden)` : etiket}
                    </p>
                  </li>
                );
              })}
            </ul>
          ) : (
            <p className="text-muted text-sm">Metinde madde atfı bulunamadı.</p>
          )}
        </Card>
      </div>
    </>
  );
}
