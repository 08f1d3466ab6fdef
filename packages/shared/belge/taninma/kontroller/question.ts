/**
 * A proof that the file's own figures fail, as a question with its possible answers. Only the user can tell, and until
 * he does no draft comes of the file.
 */
export interface ReadingQuestion {
  /** "sayfa", "sutun" …; a file raises each once. */
  key: string;
  /** With both figures where two disagree. */
  text: string;
  /** Each value names what it is about: on another sheet the same answer says nothing. */
  options: readonly { value: string; label: string }[];
}

export type ReadingAnswers = Readonly<Record<string, string | undefined>>;

/** The answer to a question, where it is one of those that were offered. */
export const answerTo = ({ key, options }: ReadingQuestion, answers: ReadingAnswers): string | null =>
  options.find(({ value }) => value === answers[key])?.value ?? null;
