"""Runs every test in this folder and prints a line of JSON for each: name, fault, or why it was left out."""

import json
import pathlib
import sys
import unittest

here = pathlib.Path(__file__).parent
sys.dont_write_bytecode = True
sys.path[:0] = [str(here.parent.parent), str(here)]


class Report(unittest.TestResult):
    def startTest(self, test):
        super().startTest(test)
        self.faults, self.left_out = [], False

    def addError(self, test, error):
        super().addError(test, error)
        self.faults.append(self._exc_info_to_string(error, test))

    addFailure = addError

    def addSubTest(self, test, subtest, error):
        super().addSubTest(test, subtest, error)
        if error:
            self.faults.append(str(subtest) + '\n' + self._exc_info_to_string(error, test))

    def addSkip(self, test, reason):
        super().addSkip(test, reason)
        self.left_out = reason

    def stopTest(self, test):
        super().stopTest(test)
        name = test.id().removeprefix('unittest.loader._FailedTest.')
        print(json.dumps({'name': name, 'fault': '\n'.join(self.faults), 'skip': self.left_out}))


unittest.TestLoader().discover(str(here)).run(Report())
