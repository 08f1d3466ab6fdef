/*
 * Draws an export button together with the report window that it opens. A click turns the props
 * into the window's settings and hands them to `ac`. The window comes back from the same hook as
 * `pencere` and has to be rendered beside the button, or there would be nothing to show.
 */
import { DownloadIcon } from 'lucide-react';
import type { ComponentProps } from 'react';
import type { ReportParams } from '#shared/rapor/params.ts';
import { ActionButton } from '../page/action-button.tsx';
import type { RaporPenceresiAyarlari } from './settings.ts';
import { useRaporPenceresi } from './use-rapor-penceresi.tsx';

type Props = Pick<RaporPenceresiAyarlari, 'formats' | 'secenekler' | 'yorumSecenegi'> &
  Pick<ComponentProps<typeof ActionButton>, 'size' | 'disabledReason'> & {
    code: string;
    params: ReportParams;
    /** The window's title. */
    baslik?: string;
    /** The button's text. */
    etiket?: string;
  };

/** Opens the report window on a registered report. A letter has no comments to leave out: `yorumSecenegi={false}`. */
export function RaporAlDugmesi({
  code,
  params,
  baslik = 'Rapor al',
  etiket = 'Rapor al',
  size = 'default',
  disabledReason,
  yorumSecenegi,
  formats,
  secenekler,
}: Props) {
  const { ac, pencere } = useRaporPenceresi();
  // One option is no choice, so a list of length 1 is passed as undefined and the window draws no
  // list; it then shows the report in `code` and `params`.
  const open = () =>
    ac({
      baslik,
      kaynak: { tur: 'rapor', code, params },
      modul: 'rapor',
      yorumSecenegi,
      formats,
      secenekler: secenekler && secenekler.length > 1 ? secenekler : undefined,
    });
  return (
    <>
      <ActionButton
        variant="outline"
        size={size}
        permission="export"
        module="rapor"
        disabledReason={disabledReason}
        data-testid="rapor-al"
        data-rapor-kodu={code}
        aria-haspopup="dialog"
        onClick={open}
      >
        <DownloadIcon />
        {etiket}
      </ActionButton>
      {pencere}
    </>
  );
}
