/*
 * Fills a disk with demo folders and files. The nested tree, joined by a folder of 3000 generated
 * names, is walked recursively, and one shared counter picks the owner, age and picture of an
 * entry, so the order of the walk decides them. A department's disk then also gets its roles and a
 * restricted folder.
 */
import { landscape } from '../media/landscape'
import type { Disk } from '../state/Disk'
import { documentBody } from './files'

/**
 * The key "files" lists file names and any other key is a subfolder. The index type allows
 * string[] because it must cover "files" too.
 */
interface Folder {
  files?: string[]
  [name: string]: Folder | string[] | undefined
}

const HOUR_MS = 3_600_000

/** Folders and files, up to six levels deep. */
const tree: Folder = {
  files: [
    '季度报告 Q3 report.pdf',
    '预算 Budget 2026.xlsx',
    '发布会 Launch.pptx',
    '会议纪要 Minutes.docx',
    '团队合影 Team.png',
    'Office at dawn.jpg',
    '素材 Assets.zip',
    'notes.md',
  ],
  '项目 Projects': {
    files: ['计划 Plan.xlsx'],
    '2026': {
      files: ['Roadmap.pdf'],
      '官网 Website': {
        files: ['Sitemap.txt'],
        '设计 Design': {
          files: ['Colours.png', '字体 Fonts.txt'],
          '首页 Home page': { files: ['Draft.png'], '终稿 Final': { files: ['Home page.png', 'Home page.pdf'] } },
        },
      },
    },
  },
  'R&D + <b>Plans?': {
    files: [
      '100% + tax?.txt',
      'a&b=c #1.md',
      '<img src=x onerror=alert(1)>.txt',
      'README',
      'Two  blanks and a very long name that no column is ever wide enough for, however wide the window may be.docx',
      // With a right-to-left override: displayed unchanged, the name would seem to end in ".png".
      'invoice \u202Egnp.exe',
    ],
  },
  '空 Empty': {},
}

const ARCHIVE = '档案 Archive'
/**
 * Place 0 gives "Scan 0001.png", place 1 "合同 Contract 0002.pdf" and place 2 "Letter 0003.txt".
 */
const archived = Array.from({ length: 3000 }, (_, place) => {
  const number = String(place + 1).padStart(4, '0')
  return [`Scan ${number}.png`, `合同 Contract ${number}.pdf`, `Letter ${number}.txt`][place % 3] ?? ''
})

/** Adds files and folders to a new disk. The given users own them in turn. */
export function seedDisk(disk: Disk, owners: string[]) {
  const pictures = [0, 1, 2, 3, 4, 5].map((number) => landscape(640, 400, number))
  let count = 0
  // Age grows as the count to the power 1.2: the first entry is one hour old, the tenth about 16
  // hours. The count rises before use, so the first owner taken is owners[1].
  const next = () => {
    count++
    return { owner: owners[count % owners.length] ?? '', time: Math.round(Date.now() - count ** 1.2 * HOUR_MS) }
  }
  const fill = ({ files = [], ...folders }: Folder, folderId: string) => {
    for (const name of files) {
      const { owner, time } = next()
      const picture = /\.(png|jpg)$/.test(name) ? pictures[count % pictures.length] : undefined
      disk.addFile(owner, name, folderId, picture ?? documentBody(name, name), time)
    }
    for (const [name, content] of Object.entries(folders)) {
      const { owner, time } = next()
      // The folder has to be added before its contents, which need its id as their parent.
      fill(content as Folder, disk.addFolder(owner, name, folderId, time).id)
    }
  }
  // The archive comes last, so its entries get the highest counts and are the oldest.
  fill({ ...tree, [ARCHIVE]: { files: archived } }, '')
  if (disk.deptId) restrict(disk, owners)
}

/** Gives a department's disk a master, an administrator and a folder that only some members may read. */
function restrict(disk: Disk, [masterId = '', adminId, ownerId = masterId, ...others]: string[]) {
  // With fewer than three owners the master also owns the folder; those from the fourth on become
  // its readers.
  Object.assign(disk.admins, { masterId, adminUserIds: adminId ? [adminId] : [] })
  const folder = disk.addFolder(ownerId, '薪酬 Salaries', '')
  disk.addFile(ownerId, 'Bands 2026.txt', folder.id, documentBody('Bands 2026.txt', 'A to F'))
  Object.assign(folder, { readAll: false, readUserIds: others, writeAll: false, writeUserIds: [] })
}
