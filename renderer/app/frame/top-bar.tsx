import { SearchIcon } from 'lucide-react';
import { useState } from 'react';
import { BrandMark } from '#kit/page/brand-mark.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { useTheme } from '#kit/theme/theme.ts';
import { DonusturucuDugmesi } from '../../kur/donusturucu/converter-button.tsx';
import { FxStrip } from '../../kur/fx-strip.tsx';
import { useHotkey } from '../input/use-hotkey.ts';
import { CommandPalette } from '../palette/command-palette.tsx';
import { Notifications } from './bell/notifications.tsx';
import { CompanyPicker, PeriodPicker } from './pickers.tsx';
import { UserMenu } from './user-menu.tsx';

export function TopBar() {
  const { brandName, logoDataUrl } = useTheme();
  return (
    <header data-zv="ustcubuk" className="flex h-12 shrink-0 items-center gap-1 border-b bg-surface px-3">
      <div className="flex w-56 shrink-0 items-center gap-2.5 pr-3 max-[64rem]:w-auto">
        <BrandMark logoDataUrl={logoDataUrl} size={24} />
        <span className="truncate font-semibold text-lg tracking-tight max-[64rem]:sr-only">{brandName}</span>
      </div>
      <CompanyPicker />
      <PeriodPicker />
      <div className="ml-auto flex shrink-0 items-center gap-1">
        <FxStrip />
        <DonusturucuDugmesi />
        <Search />
        <Notifications />
        <UserMenu />
      </div>
    </header>
  );
}

function Search() {
  const [open, setOpen] = useState(false);
  useHotkey('ctrl+k', () => setOpen(true));
  return (
    <>
      <Button
        variant="outline"
        size="sm"
        onClick={() => setOpen(true)}
        title="Ara (Ctrl K)"
        className="w-56 justify-start border-border bg-sunken font-normal text-muted max-[64rem]:w-8 max-[64rem]:px-2"
      >
        <SearchIcon />
        <span className="max-[64rem]:sr-only">Ara</span>
        <kbd className="ml-auto font-sans text-xs max-[64rem]:hidden">Ctrl K</kbd>
      </Button>
      <CommandPalette open={open} onOpenChange={setOpen} />
    </>
  );
}
