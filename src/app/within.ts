/** The answer, if it comes within so many ms. The phone leaves some questions open for good. */
export function within<T>(wait: number, answer: Promise<T>): Promise<T> {
  return new Promise((resolve, reject) => {
    const timer = setTimeout(() => reject(new Error('No answer.')), wait)
    answer.then(resolve, reject).finally(() => clearTimeout(timer))
  })
}
