/** An answer of the assistant and how it is sent. */
export interface Script {
  text: string
  /** Characters per piece. If absent, the answer is sent word by word. */
  piece?: number
  /** Milliseconds between two pieces. */
  every?: number
  /** Sends every piece in two halves that split a character's bytes. */
  halves?: boolean
  end?: 'silence' | 'break' | 'error'
}

const short = `Of course. In **three steps**:

1. Write down what has to be done.
2. Put the most urgent things first.
3. Begin with the first one, and with nothing else.

Shall I sort your list?`

const shortInChinese = `好的，可以分成**三步**：

1. 写下所有要做的事。
2. 把最紧急的排在前面。
3. 从第一件开始，一次只做一件。

需要我帮您整理清单吗？`

const chapter = (number: number) => `## Chapter ${number}

A paragraph with **strong** and *soft* words, some \`code\` and a [link](https://example.org/${number}). It goes on as long as paragraphs do, so that there is something to read.

- the first thing to know about it
- the second one

| Room | Chairs |
|---|--:|
| Oak | ${number} |

`

const scripts: Record<string, Script> = {
  table: {
    text: `Here are the rooms:

| Room | Floor | Chairs |
|:--|:-:|--:|
| Oak | 1 | 12 |
| Birch | 2 | 8 |
| The big one under the roof | 5 | 120 |

Oak is free *today*.`,
  },
  code: {
    text: `##Backup

Save this as \`backup.sh\`:

\`\`\`sh
#!/bin/sh
#Keeps the last seven days
tar -czf "backup-$(date +%u).tar.gz" ~/Documents
\`\`\`

Then run it every evening.`,
  },
  think: {
    text: `<think>The user wants a short answer. "Tea" begins at four, so **half past three** is early enough.</think>

Leave at half past three.`,
  },
  links: {
    text: `- [The report](https://example.org/report)
- https://example.org and ann@example.org
- ![A picture](https://example.org/picture.png)
- [Not for you](javascript:alert(1)) <script>alert(2)</script>`,
  },
  long: { text: Array.from({ length: 180 }, (_, place) => chapter(place + 1)).join(''), piece: 25, every: 1 },
  slow: { text: short.repeat(20), every: 100 },
  halves: { text: '茶在四点开始 🍵，大家都来。', piece: 3, halves: true },
  silence: { text: '', end: 'silence' },
  break: { text: 'It begins well, but', end: 'break' },
  error: { text: 'It begins well, but', end: 'error' },
}

/** Chooses the answer by a word in the question. */
export function scriptFor(question: string): Script {
  const words = question.toLowerCase().match(/[a-z]+/g) ?? []
  const word = words.find((word) => Object.hasOwn(scripts, word)) ?? ''
  return scripts[word] ?? { text: /\p{Script=Han}/u.test(question) ? shortInChinese : short }
}
