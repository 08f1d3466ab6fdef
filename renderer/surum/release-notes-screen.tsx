/*
 * Shows the release notes that come with the program, newest first, and marks the installed
 * version. The notes are parsed once when the module loads, and the page draws from that list.
 * Only the installed version is queried, so the notes are readable before the answer comes or if
 * it fails.
 */
import { EmptyState } from '#kit/page/empty-state.tsx';
import { PageHeader } from '#kit/page/page-header.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { useApiQuery } from '#renderer/app/api/hooks.ts';
import { formatDate } from '#shared/text/dates.ts';
import { CheckUpdatesButton } from './check-updates-button.tsx';
import { ReleaseNoteBlocks } from './note-blocks.tsx';
import { newestFirst, parseReleaseNotes } from './release-notes.ts';
import { RELEASE_NOTES_MARKDOWN } from './surum-notlari.ts';

const DESCRIPTION = 'Sürüm başına yenilikler ve değişiklikler.';
/**
 * Sections without any text are dropped, such as one that holds just the placeholder. sort() works
 * in place, here on the new array that filter() made.
 */
const entries = parseReleaseNotes(RELEASE_NOTES_MARKDOWN)
  .filter(({ blocks }) => blocks.length)
  .sort(newestFirst);

export function SurumNotlariPage() {
  const { data } = useApiQuery('guncelleme.status', {});
  // Undefined until the status is known; the description then leaves the version out and no
  // section gets the badge. The match is by exact text, so an installed '1.4.0' doesn't mark
  // '1.4.0-rc.1'.
  const installed = data?.currentVersion;
  return (
    <div className="grid gap-5">
      <PageHeader
        title="Sürüm Notları"
        description={installed ? `${DESCRIPTION} Kurulu sürüm: ${installed}.` : DESCRIPTION}
        actions={<CheckUpdatesButton />}
      />
      {entries.length ? (
        <div data-testid="surum-notlari-liste" className="grid gap-4">
          {entries.map(({ version, date, blocks }) => (
            <section
              key={version}
              data-version={version}
              aria-label={`Sürüm ${version}`}
              className="grid gap-3 rounded-lg border bg-surface p-5 shadow-raised"
            >
              <header className="flex items-center gap-3">
                <h2 className="font-semibold text-lg">Sürüm {version}</h2>
                {date && <span className="text-muted text-sm">{formatDate(date)}</span>}
                {version === installed && <StatusBadge label="Kurulu sürüm" tone="accent" />}
              </header>
              <ReleaseNoteBlocks blocks={blocks} />
            </section>
          ))}
        </div>
      ) : (
        <EmptyState title="Sürüm notu yok" description="Bu sürümle birlikte gömülü sürüm notu bulunamadı." />
      )}
    </div>
  );
}
