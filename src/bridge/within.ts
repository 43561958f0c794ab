/** The answer, if it comes within so many ms. The phone leaves some questions open for good. */
export function within<T>(wait: number, answer: Promise<T>, excuse = 'No answer.'): Promise<T> {
  return new Promise((resolve, reject) => {
    const timer = setTimeout(() => reject(new Error(excuse)), wait)
    answer.then(resolve, reject).finally(() => clearTimeout(timer))
  })
}
