import { dirname, join, relative, resolve, sep } from "node:path";
import ts from "typescript";
import { isStartedProgram } from "../node-program.ts";

const QUERY_PACKAGE = "@tanstack/react-query";

function openProject(config: string): ts.Program {
  const { config: options, error } = ts.readConfigFile(config, (path) => ts.sys.readFile(path));
  if (error) {
    const reason = ts.flattenDiagnosticMessageText(error.messageText, "\n");
    throw new Error(`The project ${config} can't be opened: ${reason}`);
  }
  const parsed = ts.parseJsonConfigFileContent(options, ts.sys, dirname(config));
  return ts.createProgram(parsed.fileNames, parsed.options);
}

function usesQueries(file: ts.SourceFile): boolean {
  return file.statements.some(
    (statement) =>
      ts.isImportDeclaration(statement) &&
      ts.isStringLiteral(statement.moduleSpecifier) &&
      statement.moduleSpecifier.text === QUERY_PACKAGE,
  );
}

function mayBeMissing(type: ts.Type, checker: ts.TypeChecker): boolean {
  if (type.flags & (ts.TypeFlags.Void | ts.TypeFlags.Undefined)) return true;
  if (type.isUnion()) return type.types.some((member) => mayBeMissing(member, checker));
  if (!["Promise", "PromiseLike"].includes(type.symbol?.name)) return false;
  const [result] = checker.getTypeArguments(type as ts.TypeReference);
  return result !== undefined && mayBeMissing(result, checker);
}

/** The name of a query function, with what tells its type. */
function readQueryFunction(node: ts.Node): { name: ts.Identifier; value: ts.Node } | null {
  const isMember =
    ts.isPropertyAssignment(node) ||
    ts.isShorthandPropertyAssignment(node) ||
    (ts.isMethodDeclaration(node) && ts.isObjectLiteralExpression(node.parent));
  if (!isMember || !ts.isIdentifier(node.name) || node.name.text !== "queryFn") return null;
  return { name: node.name, value: ts.isPropertyAssignment(node) ? node.initializer : node.name };
}

/**
 * Finds query functions that may give nothing, which the query cache takes for a failure. It goes by
 * the types, which no linter's rule of ours sees.
 */
export function findMissingQueryReturns(config: string, sourceDirectory: string): string[] {
  const program = openProject(config);
  const checker = program.getTypeChecker();
  const found: string[] = [];
  const examine = (node: ts.Node, file: ts.SourceFile): void => {
    const query = readQueryFunction(node);
    const signature = query && checker.getTypeAtLocation(query.value).getCallSignatures()[0];
    if (signature && mayBeMissing(signature.getReturnType(), checker)) {
      const { line } = file.getLineAndCharacterOfPosition(query.name.getStart(file));
      const path = relative(process.cwd(), file.fileName);
      found.push(`${path}:${line + 1}: queryFn must return a non-undefined value`);
    }
    ts.forEachChild(node, (child) => examine(child, file));
  };
  for (const name of program.getRootFileNames()) {
    const file = program.getSourceFile(name);
    if (!file || !resolve(name).startsWith(sourceDirectory + sep)) continue;
    if (/\.[cm]?tsx?$/.test(name) && usesQueries(file)) examine(file, file);
  }
  return found;
}

if (isStartedProgram(import.meta.filename)) {
  const sources = join(process.cwd(), "src");
  const found = findMissingQueryReturns(join(sources, "tsconfig.json"), sources);
  for (const line of found) console.error(line);
  process.exitCode = found.length === 0 ? 0 : 1;
}
