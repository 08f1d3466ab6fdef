/*
 * Shows the release notes that follow from the last seen and the current version, and records them
 * as seen when the dialog closes. The query says whether there is news and gives both versions,
 * while the entries come from the bundled markdown. An update without entries is recorded by an
 * effect, and no dialog opens.
 */
import { useNavigate } from '@tanstack/react-router';
import { SparklesIcon } from 'lucide-react';
import { useEffect, useEffectEvent, useState } from 'react';
import { Button } from '#kit/primitives/button.tsx';
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '#kit/primitives/dialog.tsx';
import { useApiMutation, useApiQuery } from '#renderer/app/api/hooks.ts';
import { formatDate } from '#shared/text/dates.ts';
import { RELEASE_NOTES_ROUTE } from '#shared/yonetim/surum/release-notes-route.ts';
import { ReleaseNoteBlocks } from './note-blocks.tsx';
import { notesToShow, parseReleaseNotes } from './release-notes.ts';
import { RELEASE_NOTES_MARKDOWN } from './surum-notlari.ts';

/** Tells once, after an update, what has changed. */
export function WhatsNewDialog() {
  const navigate = useNavigate();
  // The answer counts as fresh for good, so regaining focus does not fetch it again.
  const { data } = useApiQuery('surum.whatsNew', {}, { staleTime: Number.POSITIVE_INFINITY });
  const [closed, setClosed] = useState(false);
  const { mutate } = useApiMutation('surum.markSeen');
  const entries = data?.show
    ? notesToShow(parseReleaseNotes(RELEASE_NOTES_MARKDOWN), data.lastSeenVersion, data.currentVersion)
    : [];
  // Asks for show to be true as well, because the entries are also empty while the query loads.
  // Without that test the version would be marked as seen before anything is known.
  const nothingToTell = data?.show === true && !entries.length;
  // As an effect event it stays out of the dependencies, so the effect runs again only when the
  // flag changes.
  const markSeen = useEffectEvent(() => mutate({}));
  useEffect(() => {
    if (nothingToTell) markSeen();
  }, [nothingToTell]);
  if (closed || !entries.length) return null;

  // Hides the dialog at once through local state instead of waiting for the call. The dialog is
  // rendered only while open, so a change that it reports can only mean closing.
  const close = () => {
    setClosed(true);
    mutate({});
  };
  return (
    <Dialog open onOpenChange={close}>
      <DialogContent data-testid="yenilikler-diyalogu" className="max-w-[min(40rem,calc(100vw-2rem))]">
        <DialogHeader>
          <DialogTitle className="flex items-center gap-2">
            <SparklesIcon aria-hidden className="size-5 text-accent" />
            Yenilikler: Zevra {data?.currentVersion}
          </DialogTitle>
          <DialogDescription>
            Program güncellendi. Kayıtlarınız, ayarlarınız ve veri klasörünüz olduğu gibi korundu; bu sürümde
            neler değiştiğini aşağıda görebilirsiniz.
          </DialogDescription>
        </DialogHeader>
        <div className="-mx-1 grid max-h-[50vh] gap-5 overflow-y-auto px-1">
          {entries.map(({ version, date, blocks }) => (
            <section key={version} aria-label={`Sürüm ${version}`} className="grid gap-2">
              <h3 className="font-semibold">
                Sürüm {version}
                {date && <span className="font-normal text-muted"> · {formatDate(date)}</span>}
              </h3>
              <ReleaseNoteBlocks blocks={blocks} />
            </section>
          ))}
        </div>
        <DialogFooter>
          <Button
            variant="outline"
            onClick={() => {
              // Leaving for the full notes counts as having seen the news, so this way out marks
              // them too.
              close();
              void navigate({ to: RELEASE_NOTES_ROUTE });
            }}
          >
            Tüm sürüm notları
          </Button>
          <Button onClick={close}>Tamam</Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}
