import { useQuery } from '@tanstack/react-query';
import { call } from '#renderer/app/api/call.ts';
import { classes } from '../classes.ts';

const SIZE_CLASS = {
  xs: 'size-5 text-[0.625rem]',
  sm: 'size-8 text-xs',
  md: 'size-10 text-sm',
  lg: 'size-14 text-lg',
  xl: 'size-20 text-2xl',
} as const;

/** "ibrahim kaya" gives "İK". */
export function initialsOf(name: string, most = 2): string {
  const words = name.trim().split(/\s+/).filter(Boolean);
  const ends = words.length > 1 ? [words[0], words.at(-1)] : words;
  const letters = ends.map((word) => [...(word ?? '')][0]).slice(0, most);
  return letters.join('').toLocaleUpperCase('tr') || '?';
}

/** A changed picture has a key of its own, so an unchanged one is never asked for again. */
export const avatarQueryKey = (userId: string | undefined, updatedAt?: string | null) =>
  ['users.avatar', { userId }, updatedAt ?? null] as const;

interface Props {
  name: string;
  userId?: string;
  /** When the picture last changed; null for a user without one. */
  avatarUpdatedAt?: string | null;
  /** A picture at hand, in place of the stored one. */
  src?: string | null;
  size?: keyof typeof SIZE_CLASS;
  /** The name already stands beside it. */
  decorative?: boolean;
  className?: string;
}

export function Avatar({ name, userId, avatarUpdatedAt, src, size = 'sm', decorative, className }: Props) {
  const stored = !src && userId !== undefined && avatarUpdatedAt !== null;
  const picture = useQuery({
    queryKey: avatarQueryKey(userId, avatarUpdatedAt),
    queryFn: () => call('users.avatar', { userId }),
    enabled: stored,
    staleTime: Number.POSITIVE_INFINITY,
    retry: false,
  });
  const image = src || (stored ? picture.data?.dataUrl : null);
  const spoken = decorative ? { 'aria-hidden': true } : { role: 'img', 'aria-label': `${name} profil resmi` };
  return (
    <span
      data-avatar={image ? 'resim' : 'harf'}
      className={classes(
        'inline-grid shrink-0 select-none place-content-center overflow-hidden rounded-full bg-primary font-semibold text-surface',
        SIZE_CLASS[size],
        className,
      )}
      {...spoken}
    >
      {image ? (
        <img src={image} alt="" draggable={false} className="size-full object-cover" />
      ) : (
        initialsOf(name, size === 'xs' ? 1 : 2)
      )}
    </span>
  );
}
