// For whatever may never answer.

/** Rejects with the error that `complain` makes when the answer takes longer. */
export async function withinTime<Answer>(
  answer: Promise<Answer>,
  ms: number,
  complain: () => Error,
): Promise<Answer> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const tooLate = new Promise<never>((_resolve, reject) => {
    timer = setTimeout(() => reject(complain()), ms);
  });
  try {
    return await Promise.race([answer, tooLate]);
  } finally {
    clearTimeout(timer);
  }
}
