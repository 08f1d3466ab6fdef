/*
 * Supplies what stands in the content area when no screen can be drawn: while one loads, after one
 * failed, and for an address that leads nowhere. The last of these tries to guess from the address
 * which menu group was meant and offers a way into it.
 */
import { type ErrorComponentProps, Link, useLocation, useRouter } from '@tanstack/react-router';
import { CompassIcon, LoaderCircleIcon, TriangleAlertIcon } from 'lucide-react';
import { useEffect } from 'react';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { useAuth } from '#kit/session/auth.ts';
import { useMenuAvailability } from '../menu/menu-state.ts';
import { buildNav, groupForUnknownPath } from '../routes/registry.ts';

/**
 * `role="status"` lets screen readers announce the wait without taking the focus.
 */
export function ScreenLoading() {
  return (
    <p role="status" className="flex items-center justify-center gap-2 py-16 text-muted">
      <LoaderCircleIcon aria-hidden className="size-4 animate-spin" />
      Ekran yükleniyor…
    </p>
  );
}

/** Stands in for a screen that failed to load or to draw; the frame around it stays in use. */
export function RouteErrorPage({ error, reset }: ErrorComponentProps) {
  const router = useRouter();
  // In an effect, so that an error is logged when it arrives and not again with each redraw.
  useEffect(() => console.error('Ekran açılırken beklenmeyen bir sorun oluştu.', error), [error]);
  // The order matters: the router reloads its data first, and `reset` then clears the error so
  // that the screen is drawn again. Reset first, it would meet the same failed state.
  const retry = async () => {
    await router.invalidate();
    reset();
  };
  return (
    <EmptyState
      icon={TriangleAlertIcon}
      title="Bu ekran açılırken beklenmeyen bir sorun oluştu."
      description="Ayrıntı günlük dosyasına yazıldı; kayıtlarınız etkilenmedi. Yeniden deneyin; sorun sürerse menüden başka bir ekrana geçin."
      action={<Button onClick={retry}>Yeniden dene</Button>}
    />
  );
}

/** The group of the menu that an unknown address seems to mean, and its first open screen. */
function useSuggestion(): { title: string; path: string } | null {
  const { user } = useAuth();
  const menu = useMenuAvailability();
  // Selecting the pathname keeps changes of the search or hash from redrawing this.
  const groupId = groupForUnknownPath(useLocation({ select: ({ pathname }) => pathname }));
  // Top-level groups are passed over, since they stand for a single screen and have no list to
  // choose from.
  const group = buildNav(user, menu).find(({ id, topLevel }) => id === groupId && !topLevel);
  // Skips screens that are announced or locked. If a group has only such screens, there is no
  // suggestion at all, and the page falls back to its general text.
  const item = group?.items.find(({ soon, lockedReason }) => !soon && !lockedReason);
  return group && item ? { title: group.title, path: item.path } : null;
}

/**
 * With a suggestion, its button is the main one and the way home is drawn as an outline; without
 * one, the way home becomes the main button. The suggestion's button names the group but opens its
 * first usable screen.
 */
export function NotFoundPage() {
  const suggestion = useSuggestion();
  return (
    <EmptyState
      icon={CompassIcon}
      title="Ekran bulunamadı"
      description={
        suggestion
          ? `Aradığınız ekran yok veya adı değişti. Adres ${suggestion.title} grubuna ait görünüyor; menüden bu grubun ekranlarından birini seçin.`
          : 'Aradığınız ekran yok veya henüz eklenmedi. Menüden başka bir ekran seçin.'
      }
      action={
        <div className="flex flex-wrap justify-center gap-2">
          {suggestion && (
            <Button asChild>
              <Link to={suggestion.path}>{suggestion.title} grubuna git</Link>
            </Button>
          )}
          <Button asChild variant={suggestion ? 'outline' : 'default'}>
            <Link to="/">Başlangıca dön</Link>
          </Button>
        </div>
      }
    />
  );
}
