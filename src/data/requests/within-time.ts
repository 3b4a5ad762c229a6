/** Rejects when the answer takes longer than `ms`, with the error that `complain` makes. */
export async function withinTime<Answer>(
  answer: Promise<Answer>,
  ms: number,
  complain = () => new Error("no answer in time"),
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
