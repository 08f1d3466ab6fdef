/*
 * Lists the stored versions of one document as a table and lets the user open one for reading or
 * compare it with the version before it. The rows come from the mevzuat.surumler query, and until
 * it answers a skeleton or an error notice stands in their place. Both kinds of button only
 * navigate through useMevzuatGezinme; the highlighted row follows from the compared prop, so no
 * selection is kept here.
 */
import { Card } from '#kit/fields/card.tsx';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { Skeleton } from '#kit/primitives/surface.tsx';
import { PlainTable } from '#kit/table/plain-table.tsx';
import { surumFarkMetni } from '#shared/mevzuat/fark/surum-farki.ts';
import { formatDate } from '#shared/text/dates.ts';
import { formatInteger } from '#shared/text/display.ts';
import { useApiQuery } from '../../app/api/hooks.ts';
import { belgeKunyesi } from '../kit/belge-kunyesi.ts';
import { useMevzuatGezinme } from '../kit/gezinme.ts';

/** `compared` names the newer version of the comparison below. */
export function Versions({ belgeId, compared }: { belgeId: string; compared: string }) {
  const { data, error, refetch } = useApiQuery('mevzuat.surumler', { belgeId });
  const { gecmis, madde } = useMevzuatGezinme();
  // Error is tested before data: a first load that fails has no data either and would otherwise
  // show the skeleton without end and without a way to retry.
  if (error) return <QueryErrorNotice error={error} what="Sürümler" onRetry={() => void refetch()} />;
  if (!data) return <Skeleton aria-busy className="h-48" />;
  const { belge, surumler } = data;
  return (
    <Card title={belge.ad} description={belgeKunyesi(belge)}>
      <PlainTable
        caption={`${belge.ad} sürümleri`}
        headers={['Sürüm', 'Erişim', 'Madde', 'Önceki sürümden farkı', 'İşlem']}
      >
        {surumler.map((surum, index) => {
          // The next row is taken as the previous version, so the list has to arrive newest first.
          // With versions 3, 2 and 1, the row of 3 is compared with 2, and the row of 1, at the
          // end, gets undefined and therefore no comparison button.
          const older = surumler[index + 1];
          return (
            <tr
              key={surum.id}
              data-testid="mevzuat-gecmis-surum"
              data-surum-no={surum.surumNo}
              aria-current={surum.id === compared || undefined}
              className={surum.id === compared ? 'bg-accent-soft' : undefined}
            >
              <td className="whitespace-nowrap font-medium">
                {surum.surumNo}
                {surum.guncel && ' (güncel)'}
              </td>
              <td className="whitespace-nowrap tabular-nums">{formatDate(surum.erisimTarihi)}</td>
              <td className="tabular-nums">{formatInteger(surum.maddeSayisi)}</td>
              <td>{surumFarkMetni(surum.farkOzeti)}</td>
              <td>
                <div className="flex flex-wrap gap-1">
                  {older && (
                    <Button
                      variant="outline"
                      size="sm"
                      data-testid="mevzuat-gecmis-onceki-ile"
                      onClick={() => gecmis({ belge: belgeId, onceki: older.id, yeni: surum.id })}
                    >
                      Önceki sürümle karşılaştır
                    </Button>
                  )}
                  <Button
                    variant="ghost"
                    size="sm"
                    onClick={() => madde({ belge: belgeId, surum: surum.guncel ? null : surum.id })}
                  >
                    Oku
                  </Button>
                </div>
              </td>
            </tr>
          );
        })}
      </PlainTable>
    </Card>
  );
}
