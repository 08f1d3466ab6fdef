import { BrandMark } from '#kit/page/brand-mark.tsx';
import { useTheme } from '#kit/theme/theme.ts';
import { CompanyPicker, PeriodPicker } from './pickers.tsx';
import { UserMenu } from './user-menu.tsx';

export function TopBar() {
  const { brandName, logoDataUrl } = useTheme();
  return (
    <header data-zv="ustcubuk" className="flex h-12 shrink-0 items-center gap-1 border-b bg-surface px-3">
      <div className="flex w-56 shrink-0 items-center gap-2.5 pr-3">
        <BrandMark logoDataUrl={logoDataUrl} size={24} />
        <span className="truncate font-semibold text-lg tracking-tight">{brandName}</span>
      </div>
      <CompanyPicker />
      <PeriodPicker />
      <div className="ml-auto flex shrink-0 items-center gap-1">
        <UserMenu />
      </div>
    </header>
  );
}
