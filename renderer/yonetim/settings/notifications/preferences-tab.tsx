/*
 * Loads the notification categories and the preferences with two queries and joins them by
 * category code, so that each category with a stored preference becomes one row of the table. A
 * switch in a row is saved at once, for that category alone and with the version its row hands
 * over. Nothing is drawn until both answers are there, not even the cards for Windows and the
 * quiet hours, and the latter take their values from the preferences answer.
 */
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { notifyError } from '#kit/messages/toasts.ts';
import { Skeleton } from '#kit/primitives/surface.tsx';
import { PlainTable } from '#kit/table/plain-table.tsx';
import { useApiMutation, useApiQuery } from '#renderer/app/api/hooks.ts';
import { AyarlarKart } from '../settings-card.tsx';
import { CategoryRow } from './category-row.tsx';
import { QuietHoursSection } from './quiet-hours-section.tsx';
import { WindowsSection } from './windows-section.tsx';

export function BildirimTercihleriIcerik() {
  const categories = useApiQuery('bildirim.kategoriler', {});
  const preferences = useApiQuery('bildirim.tercihler', {});
  // One mutation serves all rows, so a row counts as saving only when the pending variables carry
  // its own code. The sent `enabled` is derived from the two channels: in-app off with desktop on
  // gives true, both off gives false.
  const save = useApiMutation('bildirim.tercihGuncelle', { onError: notifyError });
  // Errors are looked at before the data: a query that failed on its first load has no data, and
  // would otherwise leave the skeleton standing.
  const error = categories.error ?? preferences.error;
  if (error) return <QueryErrorNotice error={error} what="Bildirim tercihleri" />;
  if (!categories.data || !preferences.data) return <Skeleton className="h-96" />;
  const byCategory = new Map(preferences.data.preferences.map((row) => [row.category, row]));
  return (
    <div className="grid max-w-4xl gap-4">
      <WindowsSection />
      <QuietHoursSection quietHours={preferences.data.quietHours} />
      <AyarlarKart
        title="Bildirim türleri"
        description="Her türün bildirim merkezinde ve Windows bildirimi olarak gösterilip gösterilmeyeceğini seçin."
        helpTopic="yonetim-bildirim-tercihleri"
      >
        <PlainTable
          caption="Bildirim türleri ve gösterildikleri yerler"
          headers={['Tür', 'Önem', 'Bildirim merkezi', 'Windows']}
        >
          {categories.data.categories.map((category) => {
            // A category without a preference gets no row, since there would be no version to save
            // with.
            const preference = byCategory.get(category.code);
            return (
              preference && (
                <CategoryRow
                  key={category.code}
                  category={category}
                  preference={preference}
                  saving={save.isPending && save.variables.category === category.code}
                  onChange={({ version }, channels) =>
                    save.mutate({
                      category: category.code,
                      version,
                      enabled: channels.channelInapp || channels.channelDesktop,
                      ...channels,
                    })
                  }
                />
              )
            );
          })}
        </PlainTable>
      </AyarlarKart>
    </div>
  );
}
