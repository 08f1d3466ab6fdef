/*
 * Shows one stored research: its facts and summary, the texts it lacks, a card for each saved
 * source, and a question box over them. Everything comes from a single query by id. Repeating the
 * search goes through the parent's onSearch, which opens the resulting research by its id.
 */
import { RefreshCwIcon } from 'lucide-react';
import { Card } from '#kit/fields/card.tsx';
import { FactList } from '#kit/fields/fact-list.tsx';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { ActionButton } from '#kit/page/action-button.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { Skeleton } from '#kit/primitives/surface.tsx';
import { MEVZUAT_TURLERI_DTO, mevzuatTurAdi } from '#shared/mevzuat/kayit/kinds.ts';
import { formatDate, formatDateTime } from '#shared/text/dates.ts';
import { formatInteger } from '#shared/text/display.ts';
import { useApiQuery } from '../../app/api/hooks.ts';
import { KisaOzet } from '../kit/kisa-ozet.tsx';
import { RaporSorusu } from '../kit/rapor-sorusu.tsx';
import { MissingTexts } from './missing.tsx';
import { type ArastirmaIstegi, SOURCES_WANTED } from './research-form.tsx';
import { SourceCard } from './source-card.tsx';

interface Props {
  arastirmaId: string;
  /**
   * The parent's flag for a running search; it keeps the repeat button from sending a second one.
   */
  suruyor: boolean;
  onSearch(request: ArastirmaIstegi): void;
}

export function ResearchDetail({ arastirmaId, suruyor, onSearch }: Props) {
  const query = useApiQuery('mevzuat.arastirmaGetir', { arastirmaId });
  const { data, error } = query;
  // Tested before data, so an error takes the place of the whole detail even if an earlier answer
  // is at hand.
  if (error) return <QueryErrorNotice error={error} what="Araştırma" onRetry={() => void query.refetch()} />;
  if (!data) return <Skeleton className="h-64" />;
  const { arastirma, depo, kaynaklar, ozet, yz } = data;
  const { konu, surum, turler, baslangic, bitis, toplamEslesme } = arastirma;
  // Sends the stored topic and dates again, but takes the limit from the present SOURCES_WANTED.
  // Filtering the known kinds by the stored ones, and not the other way round, gives the request's
  // type, drops kinds no longer known and fixes their order.
  const again = () =>
    onSearch({
      konu,
      baslangic,
      bitis,
      limit: SOURCES_WANTED,
      turler: MEVZUAT_TURLERI_DTO.filter((known) => turler.includes(known)),
    });
  // The match count and the number of saved sources are separate figures: 120 matches may stand
  // beside 40 sources. The date range is written when at least one end is set. The summary request
  // carries surum along with the id, so it names a particular version of the research. Without
  // sources there is nothing to ask about, and the question box gives way to advice on what to try
  // next.
  return (
    <>
      <Card
        title={konu}
        description={arastirma.sorguAciklamasi}
        actions={
          <ActionButton
            variant="outline"
            size="sm"
            permission="edit"
            module="uyum"
            disabled={suruyor}
            title="Aynı konuyu deponun bugünkü haliyle yeniden arar"
            onClick={again}
          >
            <RefreshCwIcon />
            Araştırmayı yinele
          </ActionButton>
        }
      >
        <FactList
          items={{
            Bulunan: `${formatInteger(toplamEslesme)} madde; ${kaynaklar.length} kaynak saklandı`,
            Araştırma: formatDateTime(arastirma.olusturma),
            Türler: turler.map(mevzuatTurAdi).join(', '),
            'Belge tarihi': (baslangic || bitis) && `${formatDate(baslangic)} – ${formatDate(bitis)}`,
            Depo: `${formatInteger(depo.belgeSayisi)} belge${depo.sonGuncelleme ? `, son erişim ${formatDateTime(depo.sonGuncelleme)}` : ''}`,
          }}
        />
        <KisaOzet istek={{ hedef: 'arastirma', arastirmaId, surum }} ozet={ozet.metin} yz={yz} />
      </Card>
      <MissingTexts {...data} />
      {kaynaklar.map((kaynak) => (
        <SourceCard key={kaynak.anahtar} arastirmaId={arastirmaId} konu={konu} kaynak={kaynak} />
      ))}
      {kaynaklar.length ? (
        <Card title="Rapora soru" description="Yanıt yalnız bu araştırmanın satırlarından verilir.">
          <RaporSorusu kaynak="arastirma" kimlik={arastirmaId} yzAcik={yz.acik} />
        </Card>
      ) : (
        <EmptyState
          compact
          title="Bu konuyla eşleşen madde yok"
          description="Eksik belgeleri indirip araştırmayı yineleyin ya da konuyu başka sözcüklerle yazın."
        />
      )}
    </>
  );
}
