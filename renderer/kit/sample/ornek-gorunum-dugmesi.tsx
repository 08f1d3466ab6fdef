/*
 * Draws a button that opens a dialog with the sample view of one screen. `ekran` picks the label
 * in the title and goes on to `OrnekIcerik`, which queries the content by it. No state is held
 * here, so a screen only has to place the button.
 */
import { EyeIcon } from 'lucide-react';
import { ORNEK_EKRAN_ETIKETLERI, ORNEK_SERIT_METNI, type OrnekEkran } from '#shared/sirket/ornek/screens.ts';
import { Button } from '../primitives/button.tsx';
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogHeader,
  DialogTitle,
  DialogTrigger,
} from '../primitives/dialog.tsx';
import { OrnekIcerik } from './ornek-icerik.tsx';

/** Shows in a window how the screen looks with data, before the user has any. */
export function OrnekGorunumDugmesi({ ekran }: { ekran: OrnekEkran }) {
  // The dialog is given no `open`, so the trigger alone opens it. `asChild` makes the Button
  // itself the trigger instead of nesting it in another. The note comes before the header, so it
  // is met first; its negative margins pull it outwards at the sides and the top, and its own
  // padding sets the text back in.
  return (
    <Dialog>
      <DialogTrigger asChild>
        <Button
          variant="outline"
          size="sm"
          data-ornek-gorunum={ekran}
          title="Kayıt yokken bu ekranın nasıl görüneceğini örnek şirketle gösterir. Gerçek kayıt yazmaz."
        >
          <EyeIcon />
          Örnek görünüm
        </Button>
      </DialogTrigger>
      <DialogContent data-ornek-pencere={ekran} className="max-h-[90vh] max-w-[min(56rem,calc(100vw-2rem))]">
        <p
          role="note"
          data-ornek-serit
          className="-mx-6 -mt-6 border-warning/40 border-b bg-warning-soft py-3.5 pr-14 pl-6 font-medium text-sm"
        >
          {ORNEK_SERIT_METNI}
        </p>
        <DialogHeader>
          <DialogTitle>{`${ORNEK_EKRAN_ETIKETLERI[ekran]} · örnek görünüm`}</DialogTitle>
          <DialogDescription>
            Bu pencere salt okunurdur; hiçbir kayıt yazılmaz ve rapor alınamaz. Gösterilen değerler Zodoz
            örnek şirketine aittir, sizin verinizle ilgisi yoktur.
          </DialogDescription>
        </DialogHeader>
        <OrnekIcerik ekran={ekran} />
      </DialogContent>
    </Dialog>
  );
}
