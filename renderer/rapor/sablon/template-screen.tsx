/*
 * Puts the settings cards, the list of templates and the template form on one page. The draft is
 * the link between the list and the form: the header button or the list sets it, the form shows
 * while it is set, and closing the form clears it. The cards load by themselves and share no state
 * with the draft.
 */
import { useState } from 'react';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { ActionButton } from '#kit/page/action-button.tsx';
import { PageHeader } from '#kit/page/page-header.tsx';
import { Skeleton } from '#kit/primitives/surface.tsx';
import { useApiQuery } from '#renderer/app/api/hooks.ts';
import { CardColumns } from '#renderer/yonetim/settings/card-columns.tsx';
import { AyarlarKart } from '#renderer/yonetim/settings/settings-card.tsx';
import { BrandCard } from './brand-card.tsx';
import { DEFAULTS_CARD, ReportDefaultsCard } from './report-defaults-card.tsx';
import { type TemplateDraft, TemplateForm } from './template-form.tsx';
import { TemplateList } from './template-list.tsx';

export function TemplatesPage() {
  const [draft, setDraft] = useState<TemplateDraft | null>(null);
  return (
    <div className="grid max-w-6xl grid-cols-1 gap-5">
      <PageHeader
        title="Şablon ve Marka"
        description="Rapor dosyalarının görünümünü ve nereye kaydedileceğini buradan belirlersiniz."
        actions={
          <ActionButton
            permission="edit"
            module="rapor"
            onClick={() => setDraft({ template: null, copy: false })}
          >
            Yeni şablon
          </ActionButton>
        }
      />
      <AyarlarRaporlar />
      <TemplateList onEdit={setDraft} />
      {draft && <TemplateForm draft={draft} onClose={() => setDraft(null)} />}
    </div>
  );
}

/**
 * The two queries don't weigh the same. Without the general settings no card is shown, while a
 * failure of the report defaults stays within their own card and leaves the brand card usable.
 */
function AyarlarRaporlar() {
  const general = useApiQuery('settings.get', {});
  const defaults = useApiQuery('rapor.settingsGet', {});
  // The error is tested before the missing data, because a failed first load has no data either
  // and would otherwise stay on the skeleton without a way to retry.
  if (general.error)
    return <QueryErrorNotice error={general.error} what="Marka" onRetry={() => void general.refetch()} />;
  if (!general.data) return <Skeleton className="h-96" />;
  return (
    <CardColumns>
      <BrandCard settings={general.data} />
      {defaults.isPending && <Skeleton className="h-96" />}
      {defaults.data && <ReportDefaultsCard settings={defaults.data} />}
      {defaults.error && (
        <AyarlarKart
          {...DEFAULTS_CARD}
          description="Rapor varsayılanları Raporlar modülü açık kullanıcılar tarafından görülür ve değiştirilir."
        >
          <p className="text-danger text-sm">{defaults.error.message}</p>
        </AyarlarKart>
      )}
    </CardColumns>
  );
}
