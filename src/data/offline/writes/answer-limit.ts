// How long a write may go without an answer before it counts as unanswered. It may arrive all the same.

const ANSWER_LIMIT_MS = 30_000;

export async function withinLimit<Answer>(answer: Promise<Answer>, complaint: string): Promise<Answer> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const limit = new Promise<never>((_, reject) => {
    timer = setTimeout(() => reject(new Error(complaint)), ANSWER_LIMIT_MS);
  });
  try {
    return await Promise.race([answer, limit]);
  } finally {
    clearTimeout(timer);
  }
}
