import type { UseQueryResult } from '@tanstack/react-query';
import { BulletList } from '#kit/fields/bullet-list.tsx';
import { Notice } from '#kit/fields/notice.tsx';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { Button } from '#kit/primitives/button.tsx';
import type { BookView } from '#shared/contracts/analiz/defter.ts';
import { useApiMutation } from '../../../app/api/hooks.ts';
import { LoadingContent } from '../../frame/analysis-page.tsx';
import { SpanSelect } from '../span-select.tsx';
import { Calistirmalar } from './calistirmalar.tsx';
import { DefterRaporDugmeleri } from './defter-rapor-dugmeleri.tsx';
import { OzetGorunumu } from './ozet-gorunumu.tsx';

interface Props {
  view: UseQueryResult<BookView>;
  onSpanChange(span: string): void;
  onOpenTab(tab: string): void;
}

export function OzetSekmesi({ view: { data: view, error, refetch }, onSpanChange, onOpenTab }: Props) {
  const save = useApiMutation('defter.calistir', {
    onSuccess: ({ runNo }) => notifySuccess(`Hesap özeti ${runNo}. sürüm olarak saklandı.`),
    onError: notifyError,
  });
  if (error) return <QueryErrorNotice error={error} what="Hesap özeti" onRetry={() => void refetch()} />;
  if (!view) return <LoadingContent />;
  const { companyId, periodId, span, summary } = view;
  const empty = !summary || summary.basedOn === 'yok';
  const disabledReason = empty ? 'Önce kayıt girin ya da dönem özetini doldurun.' : null;
  return (
    <div className="grid gap-4">
      <div className="flex flex-wrap items-center justify-between gap-3">
        <SpanSelect view={view} onChange={onSpanChange} />
        <div className="flex items-center gap-2">
          <DefterRaporDugmeleri view={view} disabledReason={disabledReason} />
          <ActionButton
            permission="create"
            module="analiz"
            disabled={save.isPending}
            disabledReason={disabledReason}
            onClick={() => save.mutate({ companyId, periodId, span })}
          >
            Analizi kaydet
          </ActionButton>
        </div>
      </div>
      {empty && summary && summary.warnings.length > 0 && (
        <Notice tone="warning">
          <BulletList items={summary.warnings} emptyText="" />
        </Notice>
      )}
      {empty ? (
        <EmptyState
          title="Bu aralıkta defter kaydı yok"
          description="Özet, gelir ve gider kayıtlarından hesaplanır. Kayıtlar yoksa dönem toplamlarını da girebilirsiniz."
          action={
            <div className="flex flex-wrap justify-center gap-2">
              <Button onClick={() => onOpenTab('iceaktar')}>Liste ya da ekstre yükle</Button>
              <Button variant="outline" onClick={() => onOpenTab('kayitlar')}>
                Elle gir
              </Button>
              <Button variant="outline" onClick={() => onOpenTab('ozet-girisi')}>
                Dönem özeti gir
              </Button>
            </div>
          }
        />
      ) : (
        <OzetGorunumu view={view} summary={summary} />
      )}
      <Calistirmalar companyId={companyId} periodId={periodId} />
    </div>
  );
}
