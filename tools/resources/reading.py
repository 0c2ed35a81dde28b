"""Reads the YAML files of a family strictly: a key that stands twice is a fault, and lines are remembered.

$APP$ in any of them becomes the program's name.
"""
import yaml

APPLICATION = "Tamsor Quillet"


class Map(dict):
    """A mapping that knows the line of each of its keys."""
    line = 1
    lines: dict


class Loader(getattr(yaml, "CSafeLoader", yaml.SafeLoader)):
    pass


def build_map(loader, node):
    built = Map()
    built.line = node.start_mark.line + 1
    built.lines = {}
    yield built
    for key_node, value_node in node.value:
        key = loader.construct_object(key_node, deep=True)
        line = key_node.start_mark.line + 1
        if key in built:
            raise yaml.MarkedYAMLError(problem=f"{key} stands here twice", problem_mark=key_node.start_mark)
        built[key] = loader.construct_object(value_node, deep=True)
        built.lines[key] = line


Loader.add_constructor("tag:yaml.org,2002:map", build_map)


def read(folder, fault):
    """Yield (path, contents) for each YAML file below the folder that can be read and holds a mapping."""
    for path in sorted(folder.rglob("*.yaml")):
        try:
            contents = yaml.load(path.read_text(encoding="utf-8").replace("$APP$", APPLICATION), Loader)
        except yaml.MarkedYAMLError as error:
            fault(path, error.problem_mark.line + 1 if error.problem_mark else 1, error.problem)
            continue
        except (yaml.YAMLError, UnicodeDecodeError) as error:
            fault(path, 1, str(error))
            continue
        if isinstance(contents, Map):
            yield path, contents
        else:
            fault(path, 1, "this file holds no mapping")


def numbered(folder, key, fault):
    """Like read, for files that say their number under `key`: yield (number, path, contents), each once."""
    seen = {}
    for path, contents in read(folder, fault):
        number = contents.get(key)
        if type(number) is not int:
            fault(path, 1, f"'{key}: NUMBER' is missing")
        elif number in seen:
            fault(path, contents.lines[key], f"{key} {number} stands in {seen[number].name} too")
        elif not path.name.startswith(f"{number}-"):
            fault(path, contents.lines[key], f"the name of the file should begin with {number}-")
        else:
            seen[number] = path
            yield number, path, contents
