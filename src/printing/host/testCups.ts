import { readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'

const commands = `#!/bin/sh
cd "$(dirname "$0")"
case "$(basename "$0") $1" in
  'lp -d')
    [ "$2" = Absente ] && { echo 'lp: Error - The printer or class does not exist.' >&2; exit 1; }
    cat > "$2"
    echo "$4" > title
    [ "$2" = Eteinte ] && echo 'Eteinte-7  awa  1024' > queue
    echo "request id is $2-7 (0 file(s))" ;;
  'lpstat -e') printf 'Eteinte\\nTicket\\n' ;;
  'lpstat -d') echo 'system default destination: Ticket' ;;
  'lpstat -o') cat queue ;;
  'lpstat -p') echo "printer $2 is idle." ;;
  'cancel Eteinte-7') : > queue ;;
esac
`

/** For tests: the commands of a print system with a printer that works, "Ticket", and one that is off, "Eteinte". */
export function testCups(folder: string) {
  for (const command of ['lp', 'lpstat', 'cancel']) writeFileSync(join(folder, command), commands, { mode: 0o755 })
  writeFileSync(join(folder, 'queue'), '')
  return { path: `${folder}:${process.env.PATH}`, read: (file: string) => readFileSync(join(folder, file)) }
}
