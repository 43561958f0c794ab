/** Rejects if the answer takes longer than `wait` ms: some phones never answer. */
export function withTimeout<T>(wait: number, answer: Promise<T>, excuse = 'No answer.'): Promise<T> {
  return new Promise((resolve, reject) => {
    const timer = setTimeout(() => reject(new Error(excuse)), wait)
    answer.then(resolve, reject).finally(() => clearTimeout(timer))
  })
}
