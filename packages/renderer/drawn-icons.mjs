import path from 'node:path'
import { fileURLToPath } from 'node:url'
import { rolldown } from 'rolldown'

const PEN = path.join(path.dirname(fileURLToPath(import.meta.url)), 'icons/pen.ts')
const DRAWS = ['stroke', 'solid', 'dots', 'cut']

async function loadPen() {
  const build = await rolldown({ input: PEN })
  const { output } = await build.generate({ format: 'esm' })
  await build.close()
  return import(`data:text/javascript,${encodeURIComponent(output[0].code)}`)
}

/** The module's own texts and numbers, which its drawings may name. */
function readConstants(code, { body }) {
  return body
    .flatMap((statement) => (statement.type === 'VariableDeclaration' ? statement.declarations : []))
    .filter(({ init }) => init?.type === 'Literal')
    .map(({ start, end }) => `const ${code.slice(start, end)};`)
    .join('')
}

/** Computing the outlines of the icons would take some 10 ms of every start. So the pages get them ready-made. */
export function drawnIcons() {
  let pen

  function draw(expression, constants) {
    try {
      return JSON.stringify(
        new Function(...Object.keys(pen), `${constants} return ${expression}`)(...Object.values(pen)),
      )
    } catch {
      // It needs something that only the page knows.
      return null
    }
  }

  return {
    name: 'drawn-icons',
    apply: 'build',
    async buildStart() {
      pen = await loadPen()
    },
    transform(code, id) {
      if (id === PEN || !/\bfrom ["'][^"']*\/pen["']/.test(code)) return null
      const program = this.parse(code)
      const constants = readConstants(code, program)
      let result = ''
      let copiedTo = 0

      function visit(node) {
        if (node === null || typeof node !== 'object') return
        const isDrawn = node.type === 'CallExpression' && DRAWS.includes(node.callee.name)
        const drawing = isDrawn ? draw(code.slice(node.start, node.end), constants) : null
        if (drawing === null) return Object.values(node).forEach(visit)
        result += code.slice(copiedTo, node.start) + drawing
        copiedTo = node.end
      }
      visit(program)
      return { code: result + code.slice(copiedTo), map: null }
    },
  }
}
