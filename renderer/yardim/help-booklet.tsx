/*
 * Shows the help booklet in an iframe and lets the user search it from the page header. The two
 * sides talk through messages: a typed query is posted into the frame, and the number of sections
 * found comes back later through the window's listener, which stores it for the status line.
 */
import { SearchIcon } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import { helpFrameUrl } from '#kit/help/address.ts';
import { PageHeader } from '#kit/page/page-header.tsx';
import { Input } from '#kit/primitives/input.tsx';
import { useTheme } from '#kit/theme/theme.ts';

interface Props {
  /** A screen's path or a section of the booklet. */
  topic?: string;
}

/**
 * Accepts any value, since a message can hold anything. An unexpected shape gives null, which
 * clears the status line, while a count of 0 is kept and shown.
 */
const foundBy = (message: unknown): number | null =>
  typeof message === 'object' &&
  message !== null &&
  'yardimBulunan' in message &&
  typeof message.yardimBulunan === 'number'
    ? message.yardimBulunan
    : null;

/** The booklet within the window, with a search that its page carries out. */
export function HelpBooklet({ topic }: Props) {
  // The frame is a document of its own and does not inherit the window's styles, so the theme is
  // passed along in its address.
  const { isDark } = useTheme();
  const frame = useRef<HTMLIFrameElement>(null);
  const [found, setFound] = useState<number | null>(null);

  // One listener serves the component's whole life: the frame is read from the ref when a message
  // arrives, so the empty dependency list does not leave it outdated.
  useEffect(() => {
    const receive = ({ source, data }: MessageEvent) => {
      // Other windows and frames can post to this window too; their messages leave the count as it
      // is.
      if (source === frame.current?.contentWindow) setFound(foundBy(data));
    };
    window.addEventListener('message', receive);
    return () => window.removeEventListener('message', receive);
  }, []);

  // Sends the whole text on every change, also when the field is cleared. If the frame is not
  // there yet, the query is dropped and not sent later.
  const search = (query: string) => frame.current?.contentWindow?.postMessage({ yardimAra: query }, '*');

  return (
    <div className="flex h-full flex-col gap-4">
      <PageHeader
        title="Yardım"
        actions={
          <search className="flex items-center gap-3">
            <p data-testid="yardim-durum" role="status" className="text-muted text-sm">
              {found !== null && `${found} bölüm bulundu.`}
            </p>
            <div className="relative">
              <SearchIcon aria-hidden className="absolute top-2.5 left-2.5 size-4 text-muted" />
              <Input
                type="search"
                aria-label="Kitapçıkta ara"
                placeholder="Kitapçıkta ara"
                className="w-72 pl-8"
                onChange={(event) => search(event.target.value)}
              />
            </div>
          </search>
        }
      />
      <iframe
        ref={frame}
        title="Kullanım kitapçığı"
        src={helpFrameUrl(topic, isDark)}
        className="min-h-0 w-full flex-1 rounded-lg border bg-surface"
      />
    </div>
  );
}
