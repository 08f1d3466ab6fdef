interface Query {
  isPending: boolean;
  error: unknown;
  refetch(): unknown;
}

/** Tells a table how the query that feeds it stands: `<DataTable {...tabloDurumu(list)} …>`. */
export const tabloDurumu = ({ isPending, error, refetch }: Query) => ({
  loading: isPending,
  error,
  onRetry: () => void refetch(),
});
