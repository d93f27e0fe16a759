import { actionCatalog, type CatalogEntry, type OptionDefinition } from './actionCatalog'

const notes = [
  '--help  Show this help and exit.',
  'CLI-launched Verbolo runs headless by default.',
  '--interactive  Show or focus the Verbolo window.',
  '--login opens the browser while keeping the CLI host hidden; it joins an existing sign-in attempt.',
  'Actions after --login wait for authentication and stop if it fails or is canceled.',
  'Verbolo stays running after the CLI exits unless --quit is requested.',
  '--result-file <string>  Write every action result as JSON to this file.',
  'Project actions fail if the running Verbolo GUI has a blocking dialog open; close it and retry.',
]

export function getCliHelpText(): string {
  return [
    'Usage: Verbolo [action [options] ...]',
    '',
    'Actions (run in order; each result is printed as that action completes):',
    ...actionCatalog.flatMap(describeAction),
    '',
    ...notes.map(note => `  ${note}`),
    '',
    'Exit code: 0 when every action succeeds, 1 when one fails, 2 for invalid arguments.',
  ].join('\n')
}

function describeAction({ flags, description, options }: CatalogEntry): string[] {
  return [`  ${flags.join(', ')}  ${description}`, ...Object.entries(options).map(describeOption)]
}

function describeOption([name, { type, required, description }]: [string, OptionDefinition]): string {
  const value = type === 'boolean' ? '' : ` <${type}>`
  return `    --${name}${value}${required ? ' (required)' : ''}  ${description}`
}
