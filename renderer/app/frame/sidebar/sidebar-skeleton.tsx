import { Skeleton } from '#kit/primitives/surface.tsx';

const BARS = ['a', 'b', 'c', 'd', 'e', 'f', 'g'];

export function SidebarSkeleton({ collapsed }: { collapsed: boolean }) {
  return (
    <div role="status" aria-label="Menü yükleniyor" className="grid gap-2">
      {BARS.map((bar) => (
        <Skeleton key={bar} className={collapsed ? 'size-9' : 'h-6'} />
      ))}
    </div>
  );
}
